#include "transcoder/app/engine/day_plan.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

using enum DayAction;

// Tuesday the 5th was closed without its history, or the program ended before that.
constexpr int kTuesday = 20240305;
constexpr int kWednesday = 20240306;

DayFacts OwingTuesday(int date, int time) {
    return {.date = date,
            .time = time,
            .startTime = 915,
            .endTime = 1515,
            .dataDate = kTuesday,
            .openedDate = kTuesday,
            .checkedDate = time < 915 ? kTuesday : date,
            .owedDate = kTuesday,
            .isWorkDue = true};
}

TEST(DayPlan, AnOwedDayIsTriedUntilItsFilesMustMakeRoom) {
    const struct {
        const char* name;
        int date;
        int time;
        void (*change)(DayFacts&);
        DayAction expected;
    } cases[] = {
        {"evening", kTuesday, 1530, [](DayFacts&) {}, kWorkOwedDay},
        {"pause between tries", kTuesday, 1530, [](DayFacts& f) { f.isWorkDue = false; }, kRest},
        {"day in session", kTuesday, 1400, [](DayFacts& f) { f.state = MarketState::kTrading; }, kTrade},
        {"night", kWednesday, 844, [](DayFacts&) {}, kWorkOwedDay},
        {"opening near", kWednesday, 845, [](DayFacts&) {}, kHurryOwedDay},
        {"Hong Kong's hours", kWednesday, 845, [](DayFacts& f) { f.startTime = 930; }, kWorkOwedDay},
        {"holiday unknown", kWednesday, 915, [](DayFacts& f) { f.checkedDate = 0; }, kCheckHoliday},
        {"holiday", kWednesday, 1000, [](DayFacts& f) { f.isHoliday = true; }, kWorkOwedDay},
        {"opening", kWednesday, 915, [](DayFacts&) {}, kSettleOwedDay},
        {"opening behind a try", kWednesday, 915, [](DayFacts& f) { f.isWorkDue = false; }, kSettleOwedDay},
        {"opening put off", kWednesday, 915, [](DayFacts& f) { f.isAttemptDue = f.isWorkDue = false; },
         kRest},
        {"nothing owed", kWednesday, 915, [](DayFacts& f) { f.owedDate = 0; }, kOpen},
        {"nobody can tell", kWednesday, 915, [](DayFacts& f) { f.owedDate = 0, f.isOwedDayKnown = false; },
         kRest},
        {"a listening spare", kTuesday, 1530,
         [](DayFacts& f) { f.mode = WorkMode::kHotStandby, f.isListening = true; }, kRest},
        {"the running one of two", kTuesday, 1530, [](DayFacts& f) { f.mode = WorkMode::kHotStandby; },
         kWorkOwedDay},
    };
    for (const auto& [name, date, time, change, expected] : cases) {
        DayFacts facts = OwingTuesday(date, time);
        change(facts);
        EXPECT_EQ(NextAction(facts), expected) << name;
    }
}

}  // namespace
}  // namespace transcoder
