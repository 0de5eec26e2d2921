#include "transcoder/market/alerts/alert_memory.h"

#include <gtest/gtest.h>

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

}  // namespace
}  // namespace transcoder
