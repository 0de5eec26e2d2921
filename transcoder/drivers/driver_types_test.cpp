#include "transcoder/drivers/driver_types.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

TEST(DriverTypes, BecomeTheMarketsCategories) {
    struct Case {
        int market;
        const char* name;
        int category;
        int classCode;
    };
    const Case cases[] = {
        {kShanghai, "上证Ａ股", 2, 1},  {kShanghai, "新的一类", 7, 1},  {kShanghai, "开放基金", 10, 1},
        {kShanghai, "上证ETF", 8, 1},   {kShanghai, "附加指数", 14, 1}, {kShenzhen, "上证Ａ股", 2, 0},
        {kShenzhen, "LOF基金", 7, 1},   {kShenzhen, "非LOF", 7, 2},     {kShenzhen, "深证ETF", 7, 3},
        {kShenzhen, "深证基金", 7, 9},  {kShenzhen, "深证退市", 7, 15}, {kShenzhen, "开放基金", 11, 0},
        {kShenzhen, "Ｂ转Ｈ股", 12, 0},
    };
    for (const Case& test : cases) {
        CategoryTable categories = MakeCategories(test.market);
        SetText(categories.kinds[2].name, "上证Ａ股");
        if (test.market == kShanghai) categories.additionalIndex = 14;
        common::DriverMarketType type{};
        SetText(type.name, test.name);
        type.decimals = 4;
        const std::vector<MappedType> types = MapTypes(test.market, {type, type}, &categories);
        // The first type is the indexes, whatever its name.
        EXPECT_EQ(types[0].category + types[0].classCode, 0) << test.name;
        EXPECT_EQ(types[1].category, test.category) << test.name;
        EXPECT_EQ(types[1].classCode, test.classCode) << test.name;
        EXPECT_EQ(types[1].unit, 10000);
    }
}

}  // namespace
}  // namespace transcoder
