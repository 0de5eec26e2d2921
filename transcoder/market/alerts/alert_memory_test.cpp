#include "transcoder/market/alerts/alert_memory.h"

#include <gtest/gtest.h>

#include <tuple>

#include "common/calendar.h"

namespace transcoder {
namespace {

using enum AlertKind;

TEST(AlertMemory, ALargeMoveIsFrozenWithinItsPass) {
    AlertMemory memory;
    memory.Init(3, 5);
    EXPECT_FALSE(memory.AlertSeen(1, kLargeRise, 600));
    EXPECT_FALSE(memory.AlertSeen(1, kLargeFall, 600));
    EXPECT_FALSE(memory.AlertSeen(1, kLargeRise, 605));
    EXPECT_EQ(memory.ResetTraceCounters(), 1);
    EXPECT_FALSE(memory.AlertSeen(1, kLargeRise, 605));
    EXPECT_TRUE(memory.AlertSeen(1, kLargeRise, 609));
    // The move at 609 came too soon, which ends the large moves for good.
    memory.ResetTraceCounters();
    EXPECT_TRUE(memory.AlertSeen(1, kLargeFall, 800));
}

TEST(AlertMemory, ALimitEndsTheLargeMovesUnlessItIsTheFirstAlert) {
    AlertMemory memory;
    memory.Init(2, 5);
    memory.AlertSeen(1, kFastRise, 600);
    for (const int position : {0, 1}) {
        EXPECT_FALSE(memory.AlertSeen(position, kLimitUp, 600));
        EXPECT_EQ(memory.AlertSeen(position, kLargeFall, 700), position == 1);
    }
    EXPECT_EQ(memory.ResetTraceCounters(), 2);
}

TEST(AlertMemory, AGapIsSomeTimeOfTradingWithoutQuotesAndNoBreak) {
    constexpr common::TradingPeriods kDay = {2, {{570, 690}, {780, 900}}};
    const auto at = [](int hour, int minute, int second) {
        return common::SecondsOf({2024, 3, 5, hour, minute, second});
    };
    const std::tuple<int64_t, int64_t, bool> cases[] = {
        {at(9, 28, 50), at(9, 30, 2), false}, {at(11, 29, 57), at(13, 0, 2), false},
        {at(10, 0, 0), at(10, 0, 30), false}, {at(10, 0, 0), at(10, 0, 31), true},
        {at(11, 25, 0), at(13, 0, 2), true},  {at(12, 10, 0), at(13, 5, 0), true},
    };
    for (const auto& [before, end, isGap] : cases) {
        SCOPED_TRACE(end);
        AlertMemory memory;
        memory.Init(3, 5);
        const auto isBehindGap = [&](int position, int64_t time) {
            memory.NoteQuote(position, time, kDay);
            return memory.IsBehindGap();
        };
        isBehindGap(0, before);
        EXPECT_EQ(isBehindGap(0, end), isGap);
        EXPECT_EQ(isBehindGap(0, end + 4), isGap);
        EXPECT_FALSE(isBehindGap(0, end + 5));
        // What a slow source tells late may still be of the gap, but only once.
        EXPECT_EQ(isBehindGap(1, end + 29), isGap);
        EXPECT_FALSE(isBehindGap(1, end + 29));
        EXPECT_FALSE(isBehindGap(2, end + 30));
    }
}

}  // namespace
}  // namespace transcoder
