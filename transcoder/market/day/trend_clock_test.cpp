#include "transcoder/market/day/trend_clock.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

TEST(TrendClock, FromTheDelayDateOnTheDayFollowsTheLongCategory) {
    struct Case {
        int market;
        int date;
        uint32_t delayDate;
        int trendCount;
        int trendIndex;
    };
    const Case cases[] = {
        {kShanghai, 20240305, UINT32_MAX, 241, 240}, {kShanghai, 20240305, 20240306, 241, 240},
        {kShanghai, 20240306, 20240306, 271, 250},   {kShenzhen, 20240306, 0, 271, 250},
        {kHongKong, 20240306, 0, 241, 240},
    };
    for (const Case& c : cases) {
        CategoryTable table = MakeCategories(c.market);
        table.kinds[kLongDayCategory].periods.periods[1].end = 930;
        TrendClock clock;
        clock.SetMinute(910);
        clock.StartDay(c.date, table, c.delayDate);
        EXPECT_EQ(clock.Date(), c.date);
        EXPECT_EQ(clock.GetTrendCount(), c.trendCount) << c.market << " " << c.delayDate;
        EXPECT_EQ(clock.GetTrendIndex(), c.trendIndex) << c.market << " " << c.delayDate;
        EXPECT_EQ(clock.StoredTrendCount(), 241);
        EXPECT_EQ(clock.StoredTrendIndex(), 240);

        clock.SetMinute(565);
        EXPECT_EQ(clock.GetTrendIndex(), 0);
        EXPECT_EQ(clock.MinutesSinceOpen(), -5);
    }
}

TEST(TrendClock, WithoutALongCategoryTheDayKeepsItsLength) {
    CategoryTable table = MakeCategories(kShanghai);
    table.kinds[kLongDayCategory] = {};
    TrendClock clock;
    clock.StartDay(20240305, table, 20240101);
    EXPECT_EQ(clock.GetTrendCount(), 241);
}

}  // namespace
}  // namespace transcoder
