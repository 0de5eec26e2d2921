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
        void (*happens)(Readiness&);
        int clock;
        int toldUntil;
        bool isMoving;
    } steps[] = {
        {"holds", [](Readiness& source) { source.FollowClock(); }, 1010, 1008, true},
        {"is silent", [](Readiness&) {}, 1040, 1038, true},
        {"hangs", [](Readiness& source) { source.FollowClock(), source.BeginCall(); }, 1100, 1038, false},
        {"goes on", [](Readiness& source) { source.EndCall(), source.FollowClock(); }, 1105, 1103, true},
        {"is lost", [](Readiness& source) { source.FollowClock(), source.SetQuotes(0); }, 1110, 1103, false},
        {"is back", [](Readiness& source) { source.SetQuotes(kDate), source.FollowClock(); }, 1130, 1128,
         true},
    };
    platform::ManualClock clock({2024, 3, 5, 10, 0, 0});
    Readiness source(3000);
    source.Set({kDate, kDate});
    EXPECT_EQ(source.ToldUntil(kDate), 0);
    for (const auto& [name, happens, hhmm, toldUntil, isMoving] : steps) {
        happens(source);
        const int minute = common::HhmmToMinutes(hhmm);
        clock.Advance((minute - platform::WallTime().MinuteOfDay()) * common::kMinuteMillis);
        EXPECT_EQ(source.ToldUntil(kDate), common::HhmmToMinutes(toldUntil)) << name;
        EXPECT_EQ(source.IsMoving(), isMoving) << name;
    }
    EXPECT_EQ(source.ToldUntil(kDate + 1), 0);
}

}  // namespace
}  // namespace transcoder
