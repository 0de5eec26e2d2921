#include "common/datatree/trading_periods.h"

#include <gtest/gtest.h>

namespace common {
namespace {

constexpr TradingPeriods kDay = {2, {{570, 690}, {780, 900}}};

TEST(TradingPeriods, CountsTheMinutesTradedSinceTheOpen) {
    EXPECT_EQ(TrendCount(kDay), 241);
    struct Case {
        int hhmm;
        int index;
    };
    for (const Case& c : {Case{0, 0},
                          {930, 0},
                          {931, 1},
                          {1129, 119},
                          {1130, 120},
                          {1210, 120},
                          {1300, 120},
                          {1301, 121},
                          {1459, 239},
                          {1500, 240},
                          {2359, 240}})
        EXPECT_EQ(MinuteToTrendIndex(HhmmToMinutes(c.hhmm), kDay), c.index) << c.hhmm;
}

TEST(TradingPeriods, AFullStopBelongsToTheEarlierPeriod) {
    struct Case {
        int index;
        int hhmm;
    };
    for (const Case& c : {Case{0, 930}, {1, 931}, {120, 1130}, {121, 1301}, {240, 1500}, {999, 1500}})
        EXPECT_EQ(MinutesToHhmm(TrendIndexToMinute(static_cast<uint16_t>(c.index), kDay)), c.hhmm) << c.index;
}

TEST(TradingPeriods, WithoutPeriodsThereIsOnePosition) {
    constexpr TradingPeriods kNone = {};
    EXPECT_EQ(TrendCount(kNone), 1);
    EXPECT_EQ(MinuteToTrendIndex(600, kNone), 0);
}

}  // namespace
}  // namespace common
