#include "transcoder/app/engine/closing.h"

#include <gmock/gmock.h>

#include "common/datatree/history_files.h"
#include "transcoder/app/engine/test_engine.h"

namespace transcoder {
namespace {

using ::testing::Contains;
using ::testing::HasSubstr;
using ::testing::Not;
using enum Source;

// Of the share that all these tests trade; fails when the day is missing or there twice.
uint32_t ClosingPrice() {
    const std::string line = ReadWhole("sysdata\\history\\Shase\\day\\600000.day");
    EXPECT_EQ(line.size(), sizeof(common::DayLineRecord));
    return line.empty() ? 0 : RecordOf<common::DayLineRecord>(line, 0).close;
}

// The source is away from 14:56 on, and has a last trade when it comes back.
void CloseWithoutSource(TestEngine& test) {
    test.Made(kMktdt).Trade("600000", 10500);
    test.JumpTo(5, 1450);
    test.RunUntil(1456);
    test.Made(kMktdt).SetReady(false);
    test.Made(kMktdt).Trade("600000", 10900);
    test.RunUntil(1530, 30);
    EXPECT_EQ(ClosingPrice(), 10500u);
    EXPECT_EQ(test.engine->stateTexts.Get(1), "收盘处理未完成");
    EXPECT_THAT(test.window.statusTexts, Contains("上海市场收盘处理未完成[缺少最后行情]"));
    EXPECT_THAT(test.Log('e'), HasSubstr("[上海]市场收盘处理未完成[缺少最后行情]"));
    EXPECT_THAT(test.Log('s'), Not(HasSubstr("[上海]市场收盘处理完成")));
}

TEST(Closing, ASourceThatComesBackInTheEveningBringsTheLastPrices) {
    const struct {
        const char* name;
        const char* settings;
        void (*happens)(TestEngine&);
        uint32_t close;
    } cases[] = {
        {"an hour later", "REDAYWORK=0",
         [](TestEngine& test) {
             test.RunUntil(1620, 45);
             test.Made(kMktdt).SetReady(true);
             test.RunUntil(1621);
             EXPECT_EQ(test.Stock(kShanghai, "600000").last, 10900u);
             test.RunUntil(1623);
         },
         10900},
        {"with an emptied table at first", "",
         [](TestEngine& test) {
             const auto setVolume = [&](double volume) {
                 for (const char* code : {"000001", "600000"})
                     test.Made(kMktdt).Quote(code, [=](QuoteRecord& quote) { quote.volume = volume; });
             };
             setVolume(0);
             test.Made(kMktdt).SetReady(true);
             test.RunUntil(1540);
             EXPECT_EQ(test.Market(kShanghai).state, MarketState::kTrading);
             setVolume(9000);
             test.RunUntil(1543);
         },
         10900},
        {"behind a restart", "REDAYWORK=0",
         [](TestEngine& test) {
             test.Restart();
             test.Made(kMktdt).Trade("600000", 10900, 5000);
             test.RunUntil(1533);
         },
         10900},
        {"behind a restart, with an emptied table at first", "",
         [](TestEngine& test) {
             test.Restart();
             test.Made(kMktdt).Trade("000001", 3000000);
             test.RunUntil(1540);
             EXPECT_EQ(test.Market(kShanghai).state, MarketState::kTrading);
             EXPECT_EQ(ClosingPrice(), 10500u);
             test.Made(kMktdt).Trade("600000", 10900, 5000);
             test.RunUntil(1543);
         },
         10900},
        {"behind another close, since the clock was ahead", "",
         [](TestEngine& test) {
             test.JumpTo(5, 1440);
             test.Made(kMktdt).Trade("600000", 10600);
             test.Made(kMktdt).SetReady(true);
             test.RunUntil(1456);
             test.Made(kMktdt).SetReady(false);
             test.Made(kMktdt).Trade("600000", 10900);
             test.RunUntil(1530, 30);
             EXPECT_EQ(ClosingPrice(), 10600u);
             test.Made(kMktdt).SetReady(true);
             test.RunUntil(1533);
         },
         10900},
        {"with the next day's quotes", "",
         [](TestEngine& test) {
             test.JumpTo(5, 2358);
             test.RunUntil(2359);
             test.JumpTo(6, 0);
             test.Made(kMktdt).SetReady(true);
             test.RunUntil(1);
             EXPECT_THAT(test.Log('e', 20240306), HasSubstr("[上海]市场[20240305]行情源当日未恢复"));
         },
         10500},
    };
    for (const auto& [name, settings, happens, close] : cases) {
        SCOPED_TRACE(name);
        TestEngine test(settings);
        CloseWithoutSource(test);
        happens(test);
        EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
        EXPECT_EQ(test.engine->stateTexts.Get(1), "闭市了");
        EXPECT_EQ(ClosingPrice(), close);
    }
}

TEST(Closing, ASourceThatLeavesBehindTheLastTradesIsNotAwaited) {
    // The repos trade until 15:30, also when the files have no room for that.
    for (const auto& [endTime, leavesAt, lacks] : {std::tuple(1500, 1455, true),
                                                   {1515, 1501, true},
                                                   {1515, 1505, false},
                                                   {1600, 1520, true},
                                                   {1600, 1535, false}}) {
        SCOPED_TRACE(common::Format("%d %d", endTime, leavesAt));
        TestEngine test(common::Format("[MARKET0]\nENDTIME=%d\nHGDELAYDATE=-1", endTime));
        test.Made(kMktdt).Trade("600000", 10500);
        test.JumpTo(5, 1450);
        test.RunUntil(leavesAt, 30);
        test.Made(kMktdt).SetReady(false);
        test.RunUntil(endTime + 3, 30);
        EXPECT_EQ(test.Market(kShanghai).state, lacks ? MarketState::kTrading : MarketState::kStandby);
        EXPECT_EQ(test.Log('e').find("缺少最后行情") != std::string::npos, lacks);
        EXPECT_EQ(ClosingPrice(), 10500u);
    }
}

TEST(Closing, AFileThatStandsStillHasNotTheLastWord) {
    // The repos trade until 15:30.
    for (const auto& [endTime, standsAt] :
         {std::pair(1500, 1455), {1502, 1455}, {1503, 1455}, {1530, 1455}, {1530, 1505}}) {
        SCOPED_TRACE(common::Format("%d %d", endTime, standsAt));
        TestEngine test(common::Format("[MARKET0]\nENDTIME=%d", endTime));
        MadeSource& file = test.Made(kMktdt);
        file.Trade("600000", 10500);
        test.JumpTo(5, 1450);
        test.RunUntil(standsAt);
        file.standsAt = standsAt;
        test.RunUntil(1535);
        EXPECT_EQ(test.Market(kShanghai).state, MarketState::kTrading);
        EXPECT_EQ(ClosingPrice(), 10500u);
        EXPECT_THAT(test.window.statusTexts, Contains("上海市场收盘处理未完成[缺少最后行情]"));
        EXPECT_THAT(test.Log('e'), HasSubstr("[上海]市场行情源时间停在["));

        file.Trade("600000", 10900);
        file.standsAt = 0;
        test.RunUntil(1538);
        EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
        EXPECT_EQ(ClosingPrice(), 10900u);
    }
}

TEST(Closing, AClockThatIsAheadCostsNoLastQuotes) {
    TestEngine test("[MARKET0]\nENDTIME=1500");
    MadeSource& file = test.Made(kMktdt);
    file.minutesBehind = 3;
    file.Trade("600000", 10500);
    test.JumpTo(5, 1450);
    test.RunUntil(1504);
    EXPECT_EQ(test.Market(kShanghai).state, MarketState::kTrading);
    file.Trade("600000", 10900);
    test.RunUntil(1506);
    EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
    EXPECT_EQ(ClosingPrice(), 10900u);
    EXPECT_THAT(test.Log('e'), Not(HasSubstr("缺少最后行情")));
}

TEST(Closing, ClosesOnceMoreWhenOnlyTheServerIsBack) {
    Factories factories = MadeFactories();
    factories[kShL2Client] = [](CDataEngine& engine) {
        std::vector<QuoteRecord> securities = MakeSecurities(kShanghai);
        std::erase_if(securities, [](const QuoteRecord& quote) { return quote.Code() == "600001"; });
        return std::make_unique<MadeSource>(engine, kShanghai, securities);
    };
    TestEngine test("[MARKET0]\nENDTIME=1530", factories);
    test.Made(kMktdt).Trade("600001", 20500);
    test.JumpTo(5, 1450);
    test.Made(kShL2Client).Trade("600000", 10500);
    test.RunUntil(1455);
    test.Made(kMktdt).SetReady(false);
    test.Made(kShL2Client).SetReady(false);
    test.RunUntil(1535);
    EXPECT_EQ(ClosingPrice(), 10500u);

    test.Made(kShL2Client).Trade("600000", 10900, 5000);
    test.Made(kShL2Client).SetReady(true);
    test.RunUntil(1540);
    EXPECT_EQ(ClosingPrice(), 10900u);
    EXPECT_EQ(test.Market(kShanghai).state, MarketState::kTrading);

    test.Made(kMktdt).SetReady(true);
    test.RunUntil(1545);
    EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
}

// An upstream server feeds the market, and the exchange's file has what that lacks.
TEST(Closing, AwaitsTheFileBesideAServerOnlyForWhatTheServerLacks) {
    const auto standStill = [](TestEngine& test) { test.Made(kMktdt).standsAt = 1455; };
    const auto leave = [](TestEngine& test) { test.Made(kMktdt).SetReady(false); };
    const auto restartWithout = [](TestEngine& test) {
        test.Restart();
        test.Made(kMktdt).hasFeed = false;
        test.Made(kShL2Client).Trade("600001", 20500);
    };
    const struct {
        const char* name;
        const char* onlyInFile;
        int from;
        void (*happens)(TestEngine&);
        bool isAwaited;
    } cases[] = {
        {"stands still", "600000", 1455, standStill, true},
        {"has gone", "600000", 1455, leave, true},
        {"has gone before a restart", "600000", 1455, restartWithout, true},
        {"has gone behind the last trades", "600000", 1505, leave, false},
        {"is read for nothing", "", 1455, standStill, false},
        {"has nothing that is traded", "600002", 1455, standStill, false},
    };
    for (const auto& [name, onlyInFile, from, happens, isAwaited] : cases) {
        SCOPED_TRACE(name);
        Factories factories = MadeFactories();
        factories[kMktdt] = [](CDataEngine& engine) {
            std::vector<QuoteRecord> securities = MakeSecurities(kShanghai);
            securities.push_back(MakeQuote(kShanghai, 1, "600002", "样本地产"));
            return std::make_unique<MadeSource>(engine, kShanghai, securities);
        };
        factories[kShL2Client] = [code = std::string(onlyInFile)](CDataEngine& engine) {
            std::vector<QuoteRecord> securities = MakeSecurities(kShanghai);
            std::erase_if(securities, [&](const QuoteRecord& quote) { return quote.Code() == code; });
            return std::make_unique<MadeSource>(engine, kShanghai, securities);
        };
        TestEngine test("[MARKET0]\nENDTIME=1530", factories);
        test.Made(kMktdt).Trade("600000", 10500);
        test.JumpTo(5, 1450);
        test.RunUntil(1451);
        test.Made(kShL2Client).Trade("600001", 20500);
        test.RunUntil(from);
        happens(test);
        test.RunUntil(1533);
        EXPECT_EQ(test.Market(kShanghai).state, isAwaited ? MarketState::kTrading : MarketState::kStandby);
        EXPECT_EQ(test.Log('e').find("缺少最后行情") != std::string::npos, isAwaited);
        EXPECT_EQ(ClosingPrice(), 10500u);
        if (!isAwaited) continue;

        test.Made(kMktdt).Trade("600000", 10900, 5000);
        test.Made(kMktdt).standsAt = 0;
        test.Made(kMktdt).hasFeed = true;
        test.Made(kMktdt).SetReady(true);
        test.RunUntil(1536);
        EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
        EXPECT_EQ(ClosingPrice(), 10900u);
    }
}

TEST(Closing, ARestartBehindAWholeCloseWaitsForNoSource) {
    TestEngine test;
    test.Made(kMktdt).Trade("000001", 3000000);
    test.Made(kMktdt).Trade("600000", 10500);
    test.JumpTo(5, 1510);
    test.RunUntil(1520);
    test.Restart();
    test.Made(kMktdt).hasFeed = false;
    test.RunUntil(1535);
    EXPECT_THAT(test.Log('e'), Not(HasSubstr("[上海]市场收盘处理未完成")));
    EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
    EXPECT_EQ(ClosingPrice(), 10500u);
}

TEST(Closing, AMarketThatEndsWithTheClosingCallTakesItsResults) {
    TestEngine test("[MARKET0]\nENDTIME=1500");
    test.Made(kMktdt).Trade("600000", 10500);
    test.JumpTo(5, 1450);
    test.RunUntil(1501);
    test.Made(kMktdt).Trade("600000", 10900);
    test.RunUntil(1503);
    EXPECT_EQ(test.Market(kShanghai).state, MarketState::kStandby);
    EXPECT_EQ(ClosingPrice(), 10900u);
}

// Its driver pushes nothing behind the closing call.
class SilentDriver : public MadeSource {
public:
    using MadeSource::MadeSource;
    int ReloadIndexAndStocks() override {
        const bool isAtClose = platform::WallTime().Hhmm() >= 1515;
        if (isAtClose) Trade("600000", 10900);
        return MadeSource::ReloadIndexAndStocks();
    }
};

TEST(Closing, ASilentDriverIsAskedOnceMoreAtTheClose) {
    Factories factories = MadeFactories();
    factories[kShL1Adapter] = [](CDataEngine& engine) {
        return std::make_unique<SilentDriver>(engine, kShanghai, MakeSecurities(kShanghai));
    };
    TestEngine test("ShDrvMode=0", std::move(factories));
    test.Made(kShL1Adapter).Trade("600000", 10500);
    test.JumpTo(5, 1510);
    test.RunUntil(1520);
    EXPECT_EQ(test.Made(kShL1Adapter).calls, "start reload reload suspend ");
    EXPECT_EQ(ClosingPrice(), 10900u);
    const std::string ticks = ReadWhole("sysdata/realtime/Shase/ruktran.sha");
    EXPECT_THAT(TickPrices(ticks, test.Market(kShanghai).GetDay()->layout, 0), Contains(10900));
}

TEST(Closing, TheTotalsOfABoardHaveTheirDayLineWhicheverDriverHasItsListFirst) {
    Factories factories = MadeFactories();
    for (const auto& [source, price] : {std::pair(kSzL2Adapter, 0u), {kSzL1Adapter, 15000u}})
        factories[source] = [price = price](CDataEngine& engine) {
            std::vector<QuoteRecord> securities = MakeSecurities(kShenzhen);
            securities[1] = MakeQuote(kShenzhen, kOtherCategory, "395099", "总 成 交", price);
            return std::make_unique<MadeSource>(engine, kShenzhen, securities);
        };
    for (const Source late : {kSzL1Adapter, kSzL2Adapter}) {
        TestEngine test("SzDrvMode=0", factories);
        test.Made(late).hasFeed = false;
        test.JumpTo(5, 1440);
        test.RunUntil(1445);
        test.Made(late).hasFeed = true;
        test.Made(late).SetReady(true);
        for (const Source source : {kSzL1Adapter, kSzL2Adapter})
            test.Made(source).Quote("395099", [](QuoteRecord& quote) { quote.volume = 7000; });
        test.RunUntil(1520);
        const std::string line = ReadWhole("sysdata\\history\\Sznse\\day\\395099.day");
        ASSERT_EQ(line.size(), sizeof(common::DayLineRecord)) << static_cast<int>(late);
        const auto day = RecordOf<common::DayLineRecord>(line, 0);
        EXPECT_EQ(std::pair(+day.open, +day.close), std::pair(15000u, 15000u));
    }
}

}  // namespace
}  // namespace transcoder
