#include "transcoder/market/level2/tick_data.h"

#include <gtest/gtest.h>

#include "transcoder/market/level2/test_level2.h"

namespace transcoder {
namespace {

TEST(TickData, TimesCountFromEight) {
    const std::pair<uint32_t, int> cases[] = {{80000, 0}, {93005, 5405}, {150000, 25200}, {75959, -1}};
    for (const auto& [hhmmss, seconds] : cases) EXPECT_EQ(TimeToSecondsFrom8(hhmmss), seconds);
}

TEST(TickData, ATickIsNumberedPushedAndReadAsTerminalsGetIt) {
    TestLevel2 market(kShenzhen);
    market.AddTicks(2, 512);
    ASSERT_TRUE(market.Slot(2).ticks.AddTick({145959, 7, 12340, 250.9}));

    ASSERT_EQ(market.pushes.ticks.size(), 513u);
    const auto& pushed = market.pushes.ticks.back();
    EXPECT_EQ(pushed.market, kShenzhen);
    EXPECT_EQ(pushed.code, "000002");
    EXPECT_EQ(int{pushed.item.sequence}, 512);

    const HeldTicks held = market.Slot(2).ticks.Held();
    common::TickItem items[10];
    ASSERT_EQ(held.GetTicks(items, 511), 2);
    EXPECT_EQ(int{items[0].price}, 511);
    EXPECT_EQ(common::RecordText(items[1]), common::RecordText(common::TickItem{25199, 12340, 250}));
    EXPECT_EQ(held.GetTicks(items, 3), 10);
    for (const int outside : {-1, 513, INT32_MIN, INT32_MAX}) EXPECT_EQ(held.GetTicks(items, outside), 0);
}

TEST(TickData, TheLimitDropsWholeBlocksOfTheOldest) {
    const struct {
        TickLimit limit;
        int added;
        int first;
    } cases[] = {
        {{true, 1024}, 1536, 0},   {{true, 1024}, 1537, 512},   {{true, 1}, 2049, 1024},
        {{true, 0}, 10753, 512},   {{true, 20480}, 10753, 512}, {{true, 20479}, 20480, 0},
        {{false, 1024}, 11000, 0},
    };
    for (const auto& [limit, added, first] : cases) {
        TestLevel2 market(kShanghai, {.TICKLIMIT = limit});
        market.AddTicks(0, added);
        EXPECT_TRUE(AreTicks(market.Slot(0).ticks.Held(), first, added)) << limit.MaxCount << " " << added;
    }
}

TEST(TickData, AReaderKeepsItsTicksWhateverBecomesOfTheList) {
    TestLevel2 market(kShanghai, {.TICKLIMIT = {true, 1024}});
    market.AddTicks(0, 700);
    const HeldTicks held = market.Slot(0).ticks.Held();
    market.AddTicks(0, 3000);
    EXPECT_TRUE(AreTicks(held, 0, 700));
    market.containers.Clear();
    EXPECT_TRUE(AreTicks(held, 0, 700));
}

}  // namespace
}  // namespace transcoder
