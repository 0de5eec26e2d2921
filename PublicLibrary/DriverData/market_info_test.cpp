#include "PublicLibrary/DriverData/market_info.h"

#include <gtest/gtest.h>

#include "common/bytes.h"
#include "platform/clock.h"

namespace driverdata {
namespace {

common::DriverMarketInfo MarketOfTwoPeriods() {
    common::DriverMarketInfo info{};
    info.date = 20240305;
    info.typeCount = 2;
    info.periods[0] = {570, 690};
    info.periods[1] = {780, 900};
    info.periodCount = 2;
    info.timeZone = 8;
    return info;
}

TEST(MarketInfo, KnowsTheTradingTime) {
    MMarketInfo market;
    common::DriverMarketInfo info = MarketOfTwoPeriods();
    ASSERT_TRUE(market.Set(info, std::vector<common::DriverMarketType>(2)));
    platform::ManualClock clock({2024, 3, 5});
    const auto isTrading = [&](int hour, int minute) {
        clock.SetTime({2024, 3, 5, hour, minute, 30});
        return market.IsTradingTime();
    };
    for (const auto& [hour, minute, expected] : {std::tuple{9, 13, false},
                                                 {9, 14, true},
                                                 {9, 30, true},
                                                 {11, 31, true},
                                                 {11, 32, false},
                                                 {12, 58, false},
                                                 {12, 59, true},
                                                 {15, 1, true},
                                                 {15, 2, false}})
        EXPECT_EQ(isTrading(hour, minute), expected) << hour << ":" << minute;

    info.timeZone = 9;
    market.Set(info, std::vector<common::DriverMarketType>(2));
    EXPECT_TRUE(isTrading(8, 30));
    market.Set({}, {});
    EXPECT_FALSE(isTrading(10, 0));
}

TEST(MarketInfo, ReachesTheHostWithItsCategories) {
    MMarketInfo market;
    std::vector<common::DriverMarketType> types(2);
    common::SetText(types[1].name, "深证Ａ股");
    ASSERT_TRUE(market.Set(MarketOfTwoPeriods(), types));

    common::DriverMarketInfo wrong = MarketOfTwoPeriods();
    EXPECT_FALSE(market.Set(wrong, std::span(types).first(1)));
    wrong.periodCount = 5;
    EXPECT_FALSE(market.Set(wrong, types));

    common::DriverMarketInfo info{};
    std::vector<common::DriverMarketType> copied(2);
    const common::DriverMarketInfoRequest request{.info = &info, .types = copied.data(), .reserved = {}};
    EXPECT_EQ(market.CopyForHost({.types = 1, .reserved = {}}, request), -1);
    EXPECT_EQ(info.periodCount, 2);
    EXPECT_EQ(copied[1].name[0], '\0');
    EXPECT_EQ(market.CopyForHost({.types = 2, .reserved = {}}, request), 2);
    EXPECT_EQ(common::FieldText({copied[1].name, 8}), "深证Ａ股");
    EXPECT_EQ(market.GetCategory(2), std::nullopt);
}

}  // namespace
}  // namespace driverdata
