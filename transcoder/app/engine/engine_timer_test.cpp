#include "transcoder/app/engine/engine_timer.h"

#include "transcoder/app/engine/test_engine.h"

namespace transcoder {
namespace {

using enum Source;

TEST(EngineTimer, RaisesTheAlarmForTheFirstSourceOfEachMarketInSession) {
    Factories factories = MadeFactories();
    AddMadeSource(factories, kSzL2Adapter, kShenzhen);
    TestEngine test("EnableBeepWarn=1", factories);
    EngineTimer timer(*test.engine);
    const auto alarm = [&] {
        timer.Beat();
        return test.window.alarm;
    };
    EXPECT_EQ(alarm(), "");

    test.Open();
    test.Made(kSjs).hasFeed = false;
    EXPECT_EQ(alarm(), "");
    test.Made(kMktdt).hasFeed = false;
    test.Made(kSzL2Adapter).readiness_.SetQuotes(0);
    EXPECT_EQ(alarm(), " 上海MKTDT行情未就绪  深圳L2驱动未就绪 ");

    // Over noon nobody waits for more than the morning's quotes.
    test.Made(kMktdt).hasFeed = true;
    test.Made(kSzL2Adapter).SetReady(true);
    test.Made(kMktdt).standsAt = test.Made(kSzL2Adapter).standsAt = 1130;
    test.JumpTo(5, 1200);
    test.PassAll();
    EXPECT_EQ(alarm(), "");
}

TEST(EngineTimer, CountsMinutesWhateverTheBeatsAndStartsAnewAtMidnight) {
    TestEngine test;
    test.JumpTo(5, 2355);
    EngineTimer timer(*test.engine);
    TrafficStats& stats = test.engine->state.g_TrafficStats;
    stats.infoRecords = 7;
    stats.bytesWritten = 7;
    for (int seconds = 0; seconds < 200; seconds += 25) {
        test.clock.Advance(25000);
        timer.Beat();
    }
    EXPECT_EQ(stats.minutes, 3);
    EXPECT_EQ(stats.infoRecords, 7);

    for (int minutes = 0; minutes < 2; ++minutes) {
        test.clock.Advance(60000);
        timer.Beat();
    }
    EXPECT_EQ(stats.minutes, 1);
    EXPECT_EQ(stats.infoRecords + stats.bytesWritten, 0);
}

}  // namespace
}  // namespace transcoder
