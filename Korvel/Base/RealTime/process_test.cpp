#include "Korvel/Base/RealTime/process.h"

#include <gtest/gtest.h>

#include "Korvel/Base/RealTime/test_driver.h"
#include "Korvel/Base/RealTime/test_server.h"
#include "PublicLibrary/DriverData/test_host.h"
#include "platform/clock.h"
#include "platform/test_folder.h"
#include "platform/test_wait.h"

namespace relay {
namespace {

using common::CalendarTime;

// Two servers of the Level-1 driver, and a clock that moves by hand and in the pause between them.
struct ProcessTimes : testing::Test {
    void Start(const CalendarTime& time, const std::string& more = {}) {
        clock.SetTime(time);
        platform::ReplaceFile("./driver.ini", TestSettings({server.GetPort(), next.GetPort()}, more));
        host.SetBlock(listener.Block());
        ASSERT_EQ(config.Load("./driver.ini"), engine::kSuccess);
        ASSERT_EQ(process.Start(config, "./"), engine::kSuccess);
    }
    bool Serves() {
        return platform::Eventually([&] { return process.IsServing(); });
    }
    bool Logs(const std::string& text) {
        return platform::Eventually([&] { return (log += listener.TakeLog()).find(text) != log.npos; });
    }

    const platform::TestFolder folder;
    platform::ManualClock clock{{2024, 3, 5, 10, 0, 0}};
    TestServer server{MakeTestMarket(common::kStockL1Data)};
    TestServer next{MakeTestMarket(common::kStockL1Data)};
    driverdata::TestHost listener;
    std::string log;
    driverdata::DriverHost host{common::kShenzhenL1Market};
    CDataCenter center{kDriverKind.makeTables()};
    CBaseConfig config;
    CProcess process{kDriverKind, host, center};
};

TEST_F(ProcessTimes, KeepsAQuietLinkUntilItsServerIsSilent) {
    Start({2024, 3, 5, 12, 0, 0});
    ASSERT_TRUE(Serves()) << common::ToUtf8(listener.TakeLog());
    server.TakeRequests();
    server.Fail(Fault::kSilent, false);
    clock.Advance(18'000);
    EXPECT_TRUE(platform::Eventually([&] { return server.TakeRequests() == "- "; }));
    clock.Advance(60'000);
    EXPECT_TRUE(Logs("60秒没有收到数据"));
    EXPECT_TRUE(platform::Eventually([&] { return !next.TakeRequests().empty(); }));
}

TEST_F(ProcessTimes, LeavesAServerThatOwesAnAnswer) {
    server.Fail(Fault::kSilent);
    Start({2024, 3, 5, 12, 0, 0});
    ASSERT_TRUE(platform::Eventually([&] { return server.TakeRequests() == "0 "; }));
    clock.Advance(31'000);
    EXPECT_TRUE(Logs("请求没有回应"));
    EXPECT_TRUE(Serves());
}

TEST_F(ProcessTimes, TriesARefusedLoginLessAndLessOften) {
    server.Fail(Fault::kRefusesAllLogins);
    next.Fail(Fault::kRefusesAllLogins);
    Start({2024, 3, 5, 12, 0, 0});
    ASSERT_TRUE(platform::Eventually([] { return platform::WallTime().MinuteOfDay() >= 13 * 60; }));
    const auto lines = std::ranges::count(listener.TakeLog(), '\n');
    const auto logins = std::ranges::count(server.TakeRequests() + next.TakeRequests(), '0');
    // The clock never stands: it is read last.
    const int minutes = platform::WallTime().MinuteOfDay() - 12 * 60;
    EXPECT_LT(logins, minutes + 15);
    EXPECT_LT(lines, minutes + 30);
    server.Fail(Fault::kNone);
    next.Fail(Fault::kNone);
    EXPECT_TRUE(Serves());
    EXPECT_TRUE(Logs("1 通讯: 连接服务器[127.0.0.1"));
}

TEST_F(ProcessTimes, GoesThroughAProxy) {
    next.BecomeProxy();
    Start({2024, 3, 5, 12, 0, 0},
          common::Format("[Proxy]\r\nEnable=true\r\nIP=127.0.0.1\r\nPort=%d\r\n", next.GetPort()));
    EXPECT_TRUE(Serves());
    EXPECT_EQ(server.TakeRequests(), "");
}

// The break's silence is no fault of the server.
TEST_F(ProcessTimes, ExpectsPushesFromTheStartOfAPeriodOn) {
    Start({2024, 3, 5, 12, 59, 10});
    ASSERT_TRUE(Serves()) << common::ToUtf8(listener.TakeLog());
    server.TakeRequests();
    for (int step = 0; step < 5; ++step) {
        clock.Advance(20'000);
        ASSERT_TRUE(platform::Eventually([&] { return server.TakeRequests() == "- "; }));
    }
    EXPECT_TRUE(Logs("首商品距最近更新[30]已经超过30秒[错误码:0x3812100B]"));
    EXPECT_EQ(log.find("切换线路"), log.npos);
    clock.Advance(31'000);
    EXPECT_TRUE(Logs("切换线路"));
    EXPECT_TRUE(platform::Eventually([&] { return !next.TakeRequests().empty(); }));
}

// Only the main index rests then.
TEST_F(ProcessTimes, ExpectsPushesInTheClosingCallToo) {
    Start({2024, 3, 5, 14, 57, 10});
    ASSERT_TRUE(Serves()) << common::ToUtf8(listener.TakeLog());
    server.TakeRequests();
    for (int step = 0; step < 3; ++step) {
        clock.Advance(20'000);
        ASSERT_TRUE(platform::Eventually([&] { return server.TakeRequests() == "- "; }));
    }
    clock.Advance(20'000);
    EXPECT_TRUE(Logs("切换线路"));
    EXPECT_EQ(log.find("首商品距最近更新"), log.npos);
}

}  // namespace
}  // namespace relay
