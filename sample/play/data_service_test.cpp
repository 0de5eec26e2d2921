// The built L2MDX between its Level-2 drivers and a terminal's client, while strangers do their worst.
#include <gmock/gmock.h>

#include <deque>

#include "platform/screen/test_screen.h"
#include "platform/test_program.h"
#include "terminal/core/service/net_io.h"
#include "transcoder/app/engine/test_engine.h"
#include "transcoder/drivers/test_driver/played_market.h"

namespace sample {
namespace {

using common::kShanghai;
using common::kShenzhen;
using transcoder::TestTerminal;

constexpr char kServedSettings[] =
    "ShDrvMode=0\nSzDrvMode=0\nEnableHk=0\n"
    "[ShL1]\nDll=" TEST_DRIVERS
    "/played_shanghail1.so\n"
    "[SZL1]\nDll=" TEST_DRIVERS
    "/played_shenzhenl1.so\n"
    "[TqShL2]\nEnable=1\nDll=" TEST_DRIVERS
    "/played_shanghail2.so\n"
    "[SZL2]\nEnable=1\nDll=" TEST_DRIVERS
    "/played_shenzhenl2.so\n"
    "[Service]\nMaxConnect=8";

struct Served {
    int market;
    transcoder::PlayedSecurity security;
};
constexpr Served kServed[] = {{kShanghai, transcoder::kShanghaiSecurities[1]},
                              {kShanghai, transcoder::kShanghaiSecurities[2]},
                              {kShenzhen, transcoder::kShenzhenSecurities[1]},
                              {kShenzhen, transcoder::kShenzhenSecurities[2]}};
constexpr int kLot = 100;

// Opens connections without end: half of them are silent, and half guess the terminal's password. One, which
// has a login, asks and never reads.
void Disturb(int port) {
    std::deque<std::unique_ptr<TestTerminal>> strangers;
    TestTerminal sleeper(port);
    sleeper.LogIn("sleeper", "pw");
    const auto question =
        TestTerminal::Request(common::kPushFamily, common::ServiceFunction::kQuote, std::string(8, '\0'));
    while (platform::SleepReal(2)) {
        sleeper.TrySend(question);
        strangers.push_back(std::make_unique<TestTerminal>(port));
        if (strangers.size() % 2) strangers.back()->LogIn("terminal", "guess");
        if (strangers.size() > 20) strangers.erase(strangers.begin(), strangers.begin() + 7);
    }
}

class ServedTerminal : public ::testing::Test {
protected:
    ServedTerminal() {
        for (const char* list : {"cfg/shl2user.ini", "cfg/szl2user.ini"})
            platform::PutFile(list, "terminal,pw\r\nother,pw\r\nsleeper,pw\r\n");
        screen.onWait = [] { platform::SleepReal(1); };
    }

    platform::IpxAddress Gateway() const {
        return {platform::ParseAddress("127.0.0.1"), {}, __builtin_bswap16(port)};
    }
    // Once both markets' sources are active.
    bool LogIn() { return net.Connect(Gateway()) && net.Login("terminal", "pw") == 3; }
    bool HasLevels() {
        return std::ranges::all_of(kServed, [&](const Served& served) {
            const auto quote = net.RequestQuoteEx({served.market, served.security.code});
            return quote && quote->allBids.price != 0;
        });
    }

    // The driver's quote of the second that the answer itself tells.
    void ExpectQuote(const Served& served) {
        const auto quote = net.RequestQuoteEx({served.market, served.security.code});
        ASSERT_TRUE(quote) << served.security.code;
        const common::StockSnapshotL2Record given = MakeL2Record(served.security, quote->tradeCount);
        const auto levelOf = [](const common::DriverLevel& level, int unit) {
            return terminal::Level{static_cast<int32_t>(level.price),
                                   static_cast<uint32_t>(level.volume / unit)};
        };
        EXPECT_EQ(quote->last, int64_t{given.last});
        EXPECT_EQ(quote->high, int64_t{given.high});
        EXPECT_EQ(quote->totalVolume, int64_t{given.volume});
        EXPECT_EQ(quote->allAsks, levelOf(given.allAsks, 1));
        for (int i = 0; i < 10; ++i) {
            EXPECT_EQ(quote->bids[i], levelOf(given.bids[i], kLot));
            EXPECT_EQ(quote->asks[i], levelOf(given.asks[i], kLot));
        }
    }
    // The driver trades whole lots, at a few prices.
    void ExpectTrades(const Served& served, int32_t start, size_t atMost, size_t atLeast) {
        const auto found = net.RequestTicks({served.market, served.security.code}, start, atMost);
        ASSERT_EQ(found.has_value(), atLeast > 0) << start << ' ' << atMost;
        if (!found) return;
        ASSERT_GE(found->trades.size(), atLeast);
        ASSERT_LE(found->trades.size(), atMost);
        int last = 0;
        for (const auto& [second, price, volume] : found->trades) {
            const int rise = price - static_cast<int>(served.security.prevClose);
            ASSERT_TRUE(rise % 10 == 0 && rise >= 0 && rise < transcoder::PlayedQuote::kPriceSteps * 10)
                << price;
            ASSERT_TRUE(volume > 0 && volume % kLot == 0) << volume;
            ASSERT_GE(second, std::exchange(last, second));
        }
    }

    const transcoder::EngineFolder folder{kServedSettings};
    const uint16_t port = transcoder::ReadIntegerSetting(transcoder::kSettingsFile, "Service", "Port", 0);
    platform::TestProgram program{{PROGRAM_FOLDER "L2MDX"},
                                  {platform::MadeClock::From({2024, 3, 5, 9, 34}, 60).Setting()}};
    platform::TestScreen screen;
    terminal::KNetIO net{screen};
};

TEST_F(ServedTerminal, GetsWhatTheDriversGaveWhateverStrangersDo) {
    ASSERT_TRUE(platform::Await([&] { return LogIn() && HasLevels(); }))
        << folder.Log('s') << folder.Log('e');
    // A trade comes with each quote.
    ASSERT_TRUE(platform::Await([&] {
        const auto found = net.RequestTicks({kServed[3].market, kServed[3].security.code}, 0, SIZE_MAX);
        return found && found->trades.size() >= 3;
    }));
    platform::Thread strangers;
    strangers.Start("strangers", [this] { Disturb(port); });
    const struct {
        int32_t start;
        size_t atMost;
        size_t atLeast;
    } ranges[] = {{terminal::DataService::kNewestTrades, 3, 3},
                  {0, 2, 2},
                  {0, SIZE_MAX, 3},
                  {INT32_MAX, 10, 0},
                  {INT32_MAX, SIZE_MAX, 0},
                  {INT32_MIN, 10, 0},
                  {0, 0, 0}};
    for (int round = 0; round < 50; ++round) {
        for (const Served& served : kServed) ExpectQuote(served);
        for (const auto& [start, atMost, atLeast] : ranges) ExpectTrades(kServed[3], start, atMost, atLeast);
        EXPECT_FALSE(net.RequestQuoteEx({kShanghai, "999999"}));
        EXPECT_FALSE(net.RequestQuoteEx({common::kHongKong, "00001"}));
        EXPECT_TRUE(net.RequestOrderQueue({kShenzhen, "000002"}));
        EXPECT_TRUE(net.RequestOrderRanking(15));
        EXPECT_FALSE(net.RequestOrderRanking(16));
        EXPECT_FALSE(net.RequestCancels({kShanghai, "600000"}));
    }
    EXPECT_TRUE(net.IsConnected());
    EXPECT_THAT(folder.Log('s'), ::testing::HasSubstr("验证用户(terminal/***:0)失败[0]"));
    strangers.RequestStop();
    strangers.WaitForEnd(platform::kForever);
    EXPECT_EQ(program.End(SIGTERM), 0);
}

TEST_F(ServedTerminal, HasLevel2AtOnceWhenItStartsAgainAfterAPowerCut) {
    ASSERT_TRUE(platform::Await([&] { return LogIn() && HasLevels(); }))
        << folder.Log('s') << folder.Log('e');
    // Its link from before still counts.
    terminal::KNetIO restarted(screen);
    EXPECT_TRUE(restarted.Connect(Gateway()));
    EXPECT_EQ(restarted.Login("terminal", "pw"), 3);
    EXPECT_TRUE(restarted.RequestOrderQueue({kShenzhen, "000002"}));
}

TEST_F(ServedTerminal, OfTwoTerminalsOfAUserTheNewerStays) {
    ASSERT_TRUE(platform::Await([&] { return LogIn() && HasLevels(); }))
        << folder.Log('s') << folder.Log('e');
    terminal::KNetIO newer(screen);
    EXPECT_TRUE(newer.Connect(Gateway()));
    EXPECT_EQ(newer.Login("terminal", "pw"), 3);
    // The older one tries once more, which costs the newer one its link for a moment.
    bool wasEnded = false;
    EXPECT_TRUE(platform::Await([&] {
        net.KeepLoggedIn();
        newer.KeepLoggedIn();
        wasEnded |= !newer.IsConnected();
        return wasEnded && newer.IsConnected();
    }));
    EXPECT_FALSE(net.IsConnected());
}

// What is missing counts as zero.
TEST_F(ServedTerminal, AnswersRequestsThatAreCut) {
    ASSERT_TRUE(platform::Await([&] { return LogIn() && HasLevels(); }))
        << folder.Log('s') << folder.Log('e');
    TestTerminal other(port);
    other.LogIn("other", "pw");
    ASSERT_EQ(other.ReceiveLogin(), 3);
    const common::DetailRequestBody whole{{common::kServiceShanghai, "600000"}, 0, 0};
    for (const auto function : {common::ServiceFunction::kQuote, common::ServiceFunction::kOrderQueue,
                                common::ServiceFunction::kTicks, common::ServiceFunction::kCancels,
                                common::ServiceFunction::kTrend}) {
        for (size_t size = 0; size <= sizeof(whole); ++size) {
            other.SendBytes(TestTerminal::Request(common::kTerminalFamily, function,
                                                  common::RecordText(whole).substr(0, size)));
            const auto answer = other.Receive();
            ASSERT_TRUE(answer) << size;
            const bool hasCode = size > std::strlen(whole.security.code);
            EXPECT_EQ(answer->head.status == common::kServiceNoSecurity, !hasCode) << size;
        }
    }
}

}  // namespace
}  // namespace sample
