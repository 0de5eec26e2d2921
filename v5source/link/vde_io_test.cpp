#include "v5source/link/vde_io.h"

#include <gtest/gtest.h>

#include "platform/test_wait.h"
#include "v5source/announcements/test_announcement.h"
#include "v5source/link/test_gateway.h"
#include "v5source/link/test_stream.h"
#include "v5source/parameters/test_day.h"

namespace v5 {
namespace {

// A driver at nine in the morning, whose clock moves by hand, and in pauses.
struct FlowControl : testing::Test {
    FlowControl() {
        files.options.address = "127.0.0.1";
        files.options.pushPort = gateway.GetPort();
        files.Write("securities", SecurityMarkup("000001"));
    }
    template <class Condition>
    bool InTime(Condition condition) {
        return platform::Eventually([&] {
            if (condition()) return true;
            files.clock.Advance(1000);
            return false;
        });
    }
    bool Serves() {
        return InTime([&] { return store.IsReady(); });
    }
    uint32_t LastPrice() const { return store.GetDay()->stocks.GetByCode("000001")->day.last; }
    bool Shows(uint32_t price) {
        return platform::Eventually([&] { return LastPrice() == price; });
    }

    TestDay files;
    TestGateway gateway;
    MHolidayList holidays{files.options, files.host};
    MProcessIO store{files.options, files.host};
    MAnnouncementIO announcements{files.options, files.host};
    MVDEIO control{files.options, holidays, files.host, store, announcements};
};

TEST_F(FlowControl, ServesTheDayAndTheNextMorning) {
    ASSERT_EQ(control.Start(), engine::kSuccess);
    gateway.Accept();
    gateway.Send(TestQuote(10));
    ASSERT_TRUE(Serves());
    EXPECT_TRUE(Shows(1000));
    EXPECT_EQ(files.testHost.TakeResets(), 2);
    // On the same connection.
    gateway.Send(TestQuote(11));
    EXPECT_TRUE(Shows(1100));

    files.clock.SetTime({2024, 3, 5, 16, 30, 0});
    files.clock.Advance(10'000);
    EXPECT_TRUE(gateway.SeesTheEnd());
    EXPECT_TRUE(store.IsReady());
    gateway.Close();

    files.clock.SetTime({2024, 3, 6, 8, 45, 1});
    files.Write("securities", SecurityMarkup("000001") + SecurityMarkup("000002"));
    for (const char* name : {"cashauctionparams", "indexinfo", "stat"}) files.Write(name, "");
    files.clock.Advance(10'000);
    gateway.Accept();
    ASSERT_TRUE(InTime([&] { return store.GetDay()->stocks.GetCount() == 2; }));
    EXPECT_EQ(LastPrice(), 0u);
    ASSERT_TRUE(Serves());
}

TEST_F(FlowControl, BeginsAnewOnRequest) {
    ASSERT_EQ(control.Start(), engine::kSuccess);
    gateway.Accept();
    ASSERT_TRUE(Serves());
    const std::shared_ptr<DayTables> day = store.GetDay();
    control.RequestReinit();
    EXPECT_TRUE(store.IsReady());
    files.clock.Advance(10'000);
    EXPECT_TRUE(gateway.SeesTheEnd());
    gateway.Close();
    gateway.Accept();
    gateway.Send(TestQuote(12));
    ASSERT_TRUE(InTime([&] { return store.GetDay() != day && store.IsReady(); }));
    EXPECT_TRUE(Shows(1200));
}

// The gateway sends its first state only once to each connection.
TEST_F(FlowControl, ConnectsAnewWhenTheDayCameLate) {
    std::filesystem::remove("stat_20240305.xml");
    ASSERT_EQ(control.Start(), engine::kSuccess);
    gateway.Accept();
    gateway.Send(TestQuote(10));
    ASSERT_TRUE(platform::Eventually(
        [&] { return platform::ReadWhole("binaryData_20240305.dat").size() == TestQuote(10).size(); }));
    EXPECT_FALSE(store.IsReady());
    files.Write("stat", "");
    files.clock.Advance(10'000);
    EXPECT_TRUE(gateway.SeesTheEnd());
    gateway.Close();
    gateway.Accept();
    gateway.Send(TestQuote(10));
    ASSERT_TRUE(Serves());
    EXPECT_TRUE(Shows(1000));
}

TEST_F(FlowControl, ServesARecordingToo) {
    files.options.openBroadcast = true;
    files.options.broadcastFile = "recorded.dat";
    files.WriteFile("recorded.dat", std::string(common::TextOf(TestQuote(10))));
    ASSERT_EQ(control.Start(), engine::kSuccess);
    ASSERT_TRUE(Serves());
    EXPECT_TRUE(Shows(1000));
}

// They come whether or not the day is loaded.
TEST_F(FlowControl, ConnectsOnceAnnouncementsCanBeWritten) {
    std::filesystem::remove("stat_20240305.xml");
    files.options.announces = true;
    files.options.announcementFolder = "news";
    files.WriteFile("news", "no folder");
    MAnnouncementIO writer(files.options, files.host);
    MVDEIO link(files.options, holidays, files.host, store, writer);
    ASSERT_EQ(link.Start(), engine::kSuccess);
    std::string log;
    ASSERT_TRUE(platform::Eventually([&] {
        log += files.testHost.TakeLog();
        return log.find("1 VDEIO: Global_MAnnouncementIO.AgainInstance失败") != log.npos;
    }));
    std::filesystem::remove("news");
    ASSERT_EQ(writer.Start(), engine::kSuccess);
    files.clock.Advance(10'000);
    gateway.Accept();
    gateway.Send(AnnouncementMessage("GG000001", "text"));
    EXPECT_TRUE(platform::Eventually([] { return platform::ReadWhole("news/szmsg1.txt") == "text"; }));
}

TEST_F(FlowControl, HasNoOtherProtocol) {
    files.options.isStep = true;
    EXPECT_EQ(control.Start(), -1);
    EXPECT_EQ(files.testHost.TakeLog(), "1 MVDEIO: STEP\n3 sendarix: 初始化Client对象失败\n");
}

}  // namespace
}  // namespace v5
