#include "transcoder/app/engine/market_drivers.h"

#include <gmock/gmock.h>

#include "transcoder/app/engine/test_engine.h"

namespace transcoder {
namespace {

using ::testing::HasSubstr;
using ::testing::Not;
using enum Source;

Factories AllSources() {
    Factories factories = MadeFactories();
    for (const Source source : {kShL2Adapter, kShL1Adapter, kShL2Client, kShStream, kShow2003, kFileDrv})
        AddMadeSource(factories, source, kShanghai);
    for (const Source source : {kSzL2Adapter, kSzL1Adapter, kSzStream})
        AddMadeSource(factories, source, kShenzhen);
    return factories;
}

// As the market does before it starts its sources.
void BeginDay(CMarketData* market) {
    if (!market) return;
    ASSERT_TRUE(market->LoadCategories());
    market->CheckFullInit();
}

TEST(MarketDrivers, TheBestReadySourceFeedsTheMarket) {
    struct Case {
        const char* settings;
        int market;
        std::vector<Source> ready;
        std::optional<Source> selected;
        std::optional<Source> base;
        int level;
    };
    const Case cases[] = {
        {"", kShanghai, {kShL2Client, kShStream, kMktdt}, kShL2Client, kMktdt, kLevel2},
        {"", kShanghai, {kShStream}, kShStream, kMktdt, kLevel1},
        {"EnableMKTDT=0", kShanghai, {kShow2003}, kShow2003, kShow2003, kExchangeFiles},
        {"", kShanghai, {}, kMktdt, kMktdt, kNoSource},
        {"FileDrvMode=1", kShanghai, {kFileDrv}, kMktdt, kFileDrv, kNoSource},
        {"FileDrvMode=1", kShenzhen, {kFileDrv}, kSjs, kSjs, kNoSource},
        {"", kShenzhen, {kSzL2Adapter, kSzStream}, kSzL2Adapter, kSjs, kLevel2},
        {"ShDrvMode=0", kShanghai, {kShL2Adapter, kShL1Adapter}, kShL2Adapter, kShL2Adapter, kLevel2},
        {"ShDrvMode=0\nFileDrvMode=1",
         kShanghai,
         {kShL1Adapter, kFileDrv},
         kShL1Adapter,
         kShL1Adapter,
         kLevel1},
        {"ShDrvMode=0\nFileDrvMode=1", kShanghai, {kFileDrv}, kFileDrv, kFileDrv, kLevel1},
        {"ShDrvMode=0\nFileDrvMode=2", kShanghai, {kFileDrv, kMktdt}, {}, {}, kNoSource},
        {"", kHongKong, {}, kHkClient, kHkClient, kNoSource},
    };
    for (const Case& one : cases) {
        TestEngine test(one.settings, AllSources());
        MarketDrivers& drivers = test.engine->drivers;
        BeginDay(test.engine->GetMarket(one.market));
        for (const Source source : one.ready) test.Made(source).Start();
        SCOPED_TRACE(&one - cases);
        EXPECT_EQ(drivers.SelectQuoteDriver(one.market), one.selected ? drivers.Get(*one.selected) : nullptr);
        EXPECT_EQ(drivers.GetBaseDriver(one.market), one.base ? drivers.Get(*one.base) : nullptr);
        EXPECT_EQ(test.engine->state.g_nSourceLevel[one.market], one.level);
    }
}

TEST(MarketDrivers, AMarketHasQuotesWhileItsSourceGoesOnOrHasToldAllThatWasDue) {
    constexpr std::string_view kNone, kShanghaiAlarm = " 上海MKTDT行情未就绪 ",
                                      kHkAlarm = " 港股行情库未就绪 ";
    const struct {
        int market;
        // HHMM; 0 for a source that goes on.
        int standsAt;
        int clock;
        bool hasQuotes;
        std::string_view alarm;
    } cases[] = {
        {kShanghai, 0, 1010, true, kNone},
        {kShanghai, 1005, 1010, false, kShanghaiAlarm},
        {kShanghai, 1005, 1200, false, kShanghaiAlarm},
        // Since before the open.
        {kShanghai, 910, 932, true, kNone},
        {kShanghai, 910, 1200, false, kShanghaiAlarm},
        // Over noon, also by a clock that is four minutes off.
        {kShanghai, 1130, 1126, true, kNone},
        {kShanghai, 1128, 1200, true, kNone},
        {kShanghai, 1130, 1302, true, kNone},
        {kShanghai, 1130, 1304, false, kNone},
        {kShanghai, 1130, 1305, false, kShanghaiAlarm},
        {kShanghai, 1130, 1531, false, kShanghaiAlarm},
        // The repos still trade.
        {kShanghai, 1505, 1510, false, kShanghaiAlarm},
        {kShanghai, 1530, 1531, true, kNone},
        // In the evening nobody waits.
        {kShanghai, 1130, 1535, false, kNone},
        {kHongKong, 931, 1000, false, kHkAlarm},
        {kHongKong, 1005, 1200, false, kHkAlarm},
        {kHongKong, 1005, 1601, false, kHkAlarm},
        {kHongKong, 1156, 1200, true, kNone},
        // As on a half trading day.
        {kHongKong, 1208, 1400, false, kNone},
        {kHongKong, 1208, 1601, false, kNone},
        {kHongKong, 1302, 1400, false, kHkAlarm},
    };
    TestEngine test("EnableHk=1\n[MARKET0]\nENDTIME=1535\n[MARKET2]\nENDTIME=1615");
    test.Open();
    for (const auto& [market, standsAt, clock, hasQuotes, alarm] : cases) {
        SCOPED_TRACE(common::Format("%d %d %d", market, standsAt, clock));
        test.Made(market == kHongKong ? kHkClient : kMktdt).standsAt = standsAt;
        test.JumpTo(5, clock);
        EXPECT_EQ(test.engine->drivers.HasQuotes(market), hasQuotes);
        EXPECT_EQ(test.engine->drivers.NotReadyText(market), alarm);
    }
    // Nobody waits for the repos.
    test.Market(kShanghai).endTime = 1515;
    test.Made(kMktdt).standsAt = 1505;
    test.JumpTo(5, 1510);
    EXPECT_TRUE(test.engine->drivers.HasQuotes(kShanghai));
    EXPECT_EQ(test.engine->drivers.NotReadyText(kShanghai), "");
}

TEST(MarketDrivers, TheFirstAdapterWithACodeTableStaysTheBaseUntilTheStop) {
    TestEngine test("SzDrvMode=0", AllSources());
    MarketDrivers& drivers = test.engine->drivers;
    MadeSource& level1 = test.Made(kSzL1Adapter);
    BeginDay(test.engine->GetMarket(kShenzhen));
    drivers.StartMarketDrivers(kShenzhen, 1);
    test.Made(kSzL2Adapter).SetReady(false);
    EXPECT_EQ(drivers.GetBaseDriver(kShenzhen), nullptr);
    EXPECT_EQ(drivers.SelectQuoteDriver(kShenzhen), &level1);

    test.Made(kSzL2Adapter).SetReady(true);
    EXPECT_EQ(drivers.SelectQuoteDriver(kShenzhen), drivers.Get(kSzL2Adapter));
    EXPECT_EQ(drivers.GetBaseDriver(kShenzhen), &level1);
    EXPECT_THAT(test.Log('s'), HasSubstr("深圳市场启动TqDrvSzL1基础行情"));
    drivers.StopMarketDrivers(kShenzhen, StopKind::kSuspend);
    EXPECT_EQ(drivers.GetBaseDriver(kShenzhen), nullptr);

    // The status page goes on asking behind the close.
    const std::string log = test.Log('s');
    drivers.SelectQuoteDriver(kShenzhen);
    EXPECT_NE(drivers.GetBaseDriver(kShenzhen), nullptr);
    EXPECT_EQ(test.Log('s'), log);
}

TEST(MarketDrivers, AMarketStartsAndStopsOnlyItsOwnSources) {
    TestEngine test("FileDrvMode=1", AllSources());
    MarketDrivers& drivers = test.engine->drivers;
    test.Made(kSzStream).isEnabled_ = false;
    EXPECT_TRUE(drivers.StartMarketDrivers(kShenzhen, 5));
    drivers.StopMarketDrivers(kShenzhen, StopKind::kSuspend);
    EXPECT_EQ(test.Made(kSjs).calls, "start stop ");
    EXPECT_EQ(test.Made(kSzL2Adapter).calls, "start suspend ");
    EXPECT_EQ(test.Made(kSzStream).calls + test.Made(kFileDrv).calls + test.Made(kMktdt).calls, "");
    EXPECT_THAT(test.Log('s'), HasSubstr("[深圳]市场启动Level2行情驱动成功0"));

    for (const int attempt : {4, 5}) drivers.StartMarketDrivers(kShanghai, attempt);
    drivers.StopMarketDrivers(kShanghai, StopKind::kSuspend);
    EXPECT_EQ(test.Made(kFileDrv).calls, "start stop ");
    EXPECT_EQ(test.Made(kShL2Client).calls, "start start stop ");
    EXPECT_EQ(test.Made(kShow2003).calls, "");
}

TEST(MarketDrivers, ALibraryIsActivatedOnlyAfterItHasStarted) {
    TestEngine test("SzDrvMode=0", AllSources());
    MarketDrivers& drivers = test.engine->drivers;
    MadeSource& library = test.Made(kSzL2Adapter);
    // It starts on the second of three days.
    for (const bool canStart : {false, true, true}) {
        library.canStart = canStart;
        EXPECT_TRUE(drivers.StartMarketDrivers(kShenzhen, 1));
        drivers.StopMarketDrivers(kShenzhen, StopKind::kSuspend);
    }
    EXPECT_EQ(library.calls, "start suspend start suspend activate suspend ");
    drivers.StopMarketDrivers(kShenzhen, StopKind::kStop);
    drivers.StartMarketDrivers(kShenzhen, 1);
    EXPECT_TRUE(library.calls.ends_with(" stop start "));
}

TEST(MarketDrivers, OnlyShenzhensLibrariesInUseAreAskedForTheirTables) {
    TestEngine test("ShDrvMode=0\nSzDrvMode=0", AllSources());
    MarketDrivers& drivers = test.engine->drivers;
    test.Made(kSzL2Adapter).isEnabled_ = false;
    for (const int market : {kShanghai, kShenzhen, kHongKong}) {
        drivers.FetchSzTables(market);
        drivers.FetchSzWeightedAverages(market);
    }
    EXPECT_EQ(test.Made(kSzL1Adapter).calls, "fetch averages ");
    for (const Source source : {kSzL2Adapter, kShL1Adapter, kShL2Adapter, kSjs, kHkClient})
        EXPECT_EQ(test.Made(source).calls, "");
    EXPECT_EQ(test.window.statusTexts.back(), "从深圳Level1驱动取数据");
}

TEST(MarketDrivers, AMissingSourceIsLoggedAndNotStarted) {
    TestEngine test("", {});
    EXPECT_FALSE(test.engine->drivers.StartMarketDrivers(kShanghai, 1));
    EXPECT_THAT(test.Log('e'), HasSubstr("CDataEngine new pDrvsh error"));
    EXPECT_THAT(test.Log('e'), HasSubstr("[上海]市场启动MKTDT行情驱动失败"));
    EXPECT_THAT(test.Log('s'), Not(HasSubstr("成功")));

    test.JumpTo(5, 915);
    test.RunUntil(930);
    EXPECT_EQ(test.Market(kShenzhen).state, MarketState::kStandby);
}

}  // namespace
}  // namespace transcoder
