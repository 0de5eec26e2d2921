#include "transcoder/market/source/readiness.h"

#include <gtest/gtest.h>

#include "common/datatree/trading_periods.h"

namespace transcoder {
namespace {

// The latest trades before a loss may not have come.
TEST(Readiness, AConnectionHasToldAllUpToNowOrItsLoss) {
    constexpr int kDate = 20240305;
    const struct {
        const char* name;
        int clock;
        void (*happens)(Readiness&);
        int toldUntil;
        bool goesOn;
    } steps[] = {
        {"holds", 1010, [](Readiness& source) { source.TellConnected(); }, 1008, true},
        {"hangs", 1100, [](Readiness& source) { source.BeginCall(); }, 1008, false},
        {"goes on", 1105, [](Readiness& source) { source.EndCall(), source.TellConnected(); }, 1103, true},
        {"is lost", 1110, [](Readiness& source) { source.SetQuotes(0), source.TellConnected(); }, 1103,
         false},
        {"is back", 1130, [](Readiness& source) { source.SetQuotes(kDate), source.TellConnected(); }, 1128,
         true},
    };
    platform::ManualClock clock({2024, 3, 5, 10, 0, 0});
    Readiness source(3000);
    source.Set({kDate, kDate});
    EXPECT_LT(source.ToldOf(kDate).minute, 0);
    for (const auto& [name, hhmm, happens, toldUntil, goesOn] : steps) {
        clock.SetTime({2024, 3, 5, hhmm / 100, hhmm % 100, 0});
        happens(source);
        clock.Advance(4000);
        EXPECT_EQ(source.ToldOf(kDate).minute, common::HhmmToMinutes(toldUntil)) << name;
        EXPECT_EQ(source.ToldOf(kDate).goesOn, goesOn) << name;
    }
    EXPECT_LT(source.ToldOf(kDate + 1).minute, 0);
}

}  // namespace
}  // namespace transcoder
