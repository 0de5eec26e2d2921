#include "terminal/core/tables/quote_tables.h"

#include <gmock/gmock.h>

#include "terminal/core/tables/test_lists.h"

namespace terminal {
namespace {

using Scope = QuoteTables::Scope;
using testing::ElementsAre;

class QuoteTablesTest : public testing::Test {
protected:
    QuoteTablesTest() {
        MakeMainland(tables);
        MakeMarket(tables, kHongKong, {{"指数", {"HSI"}}, {"主板", {"00001", "00700"}}});
        MakeMarket(tables, kFutures, {{"当月", {"IF2403"}}, {"下月", {"IF2404"}}, {"下季", {"IF2406"}}});
        MakeMarket(tables, kNeeq, {{"指数"}, {"挂牌", {"430001", "000002"}}});
    }

    QuoteTables tables;
};

TEST_F(QuoteTablesTest, FindsACodeInItsMarket) {
    const struct {
        int market;
        const char* code;
        Scope scope;
        std::optional<StockRef> found;
    } cases[] = {
        {kShanghai, "600519", Scope::kStocks, StockRef(kShanghai, 1, 2)},
        {kShanghai, "900901", Scope::kWithIndexes, StockRef(kShanghai, 2, 3)},
        {kShanghai, "60051", Scope::kStocks, {}},
        {kShanghai, "", Scope::kWithIndexes, {}},
        {kShanghai, "000016", Scope::kStocks, {}},
        {kShanghai, "000016", Scope::kWithIndexes, StockRef(kShanghai, 0, 1)},
        {kHongKong, "007009", Scope::kStocks, StockRef(kHongKong, 1, 1)},
        {kHongKong, "hsi", Scope::kWithIndexes, StockRef(kHongKong, 0, 0)},
        {kFutures, "IF2406", Scope::kStocks, {}},
        {kFutures, "if2406", Scope::kWithIndexes, StockRef(kFutures, 2, 2)},
        {kMarketCount, "600519", Scope::kStocks, {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(tables.FindSecurityByCode(c.market, c.code, c.scope), c.found) << c.code;
}

TEST_F(QuoteTablesTest, SearchesAllMarketsWithTheFifthFirst) {
    EXPECT_EQ(tables.FindStockInAnyMarket("000002"), StockRef(kNeeq, 1, 1));
    EXPECT_EQ(tables.FindStockInAnyMarket("000001"), StockRef(kShenzhen, 1, 0));
    EXPECT_EQ(tables.FindStockInAnyMarket("IF2403"), std::nullopt);
    EXPECT_THAT(tables.FindAllByCode("000002"),
                ElementsAre(StockRef(kNeeq, 1, 1), StockRef(kShenzhen, 1, 1)));
    // Hong Kong's "00001" is not what six digits mean.
    EXPECT_THAT(tables.FindAllByCode("000001"),
                ElementsAre(StockRef(kShanghai, 0, 0), StockRef(kShenzhen, 1, 0)));
    EXPECT_THAT(tables.FindAllByCode("000010"), ElementsAre());
}

TEST_F(QuoteTablesTest, WhatIsAbsentReadsAsZerosAndCantBeChanged) {
    for (const StockRef absent :
         {StockRef(kShanghai, 0, 3), StockRef(kShanghai, 1, 4), StockRef(200, 99, 0)}) {
        EXPECT_FALSE(tables.TakeChange(absent, kWindowChange));
        EXPECT_EQ(tables.QuoteOf(absent).prevClose, 0);
        EXPECT_EQ(tables.ChangeQuote(absent), nullptr);
        EXPECT_EQ(tables.Category(absent).priceUnit, 1000);
    }
    EXPECT_EQ(tables.ChangeSlot({kShanghai, 0, 0}), nullptr);
    EXPECT_EQ(tables.Slot({kFutures, 0, 0}).code, "IF2403");

    tables.SetTrendIndex(kShanghai, 1, 240);
    for (const int position : {-1, 241}) tables.SetTrendIndex(kShanghai, 1, position);
    tables.SetTrendIndex(9, 99, 0);
    EXPECT_EQ(tables.Category(kShanghai, 1).trendIndex, 240);
}

TEST_F(QuoteTablesTest, EachReaderTakesItsOwnChange) {
    const StockRef index{kShenzhen, 0, 1};
    EXPECT_TRUE(tables.TakeChange(index, kWindowChange));
    EXPECT_FALSE(tables.TakeChange(index, kWindowChange));
    EXPECT_TRUE(tables.HasChange(index, kBottomLineChange));
    EXPECT_TRUE(tables.HasChange({kShenzhen, 1, 1}, kWindowChange));
}

TEST_F(QuoteTablesTest, CutsCategoriesToTheSlotsAndGivesThemUnits) {
    QuoteTables::Categories categories;
    categories[1] = {.name = "", .count = 9, .first = 1, .tradingUnit = 0, .priceUnit = -5, .underlying = ""};
    categories[2].first = 7;
    categories[2].count = 1;
    tables.SetMarket(kNeeq, {.categoryCount = 99}, categories, {}, std::vector<QuoteSlot>(3));

    EXPECT_EQ(tables.Market(kNeeq).categoryCount, 16);
    EXPECT_EQ(tables.Category(kNeeq, 1).count, 2);
    EXPECT_EQ(tables.Category(kNeeq, 2).count, 0);
    EXPECT_EQ(tables.Category(kNeeq, 1).tradingUnit, 100);
    EXPECT_EQ(tables.Category(kNeeq, 1).priceUnit, 1000);
}

TEST_F(QuoteTablesTest, TheExtraCategoryIsNoLongerCountedButKeepsItsSecurities) {
    EXPECT_EQ(tables.CategoryListCount(), 2 + 2 + 1 + 1 + 1);
    tables.SetExtraCategory({.category = 2, .name = "中证指数", .groups = {"规模"}});
    EXPECT_EQ(tables.CategoryListCount(), 6);
    EXPECT_EQ(tables.CategoryOfSecurity(kShanghai, 2), 1);
    EXPECT_EQ(tables.CategoryOfSecurity(kShanghai, 3), 2);
}

TEST(ScaledVolumeTest, GrowthIsCountedAcrossBothScales) {
    constexpr uint32_t kHundreds = 0x80000000;
    const uint32_t cases[][3] = {{500, 300, 200},
                                 {300, 500, 0},
                                 {kHundreds + 5, 300, 200},
                                 {kHundreds + 5, kHundreds + 1, 400},
                                 {kHundreds + 1, kHundreds + 5, 0},
                                 {kHundreds, 0, 0},
                                 {500, kHundreds + 1, 0},
                                 {kHundreds + 21474835, 0, 2147483500},
                                 {kHundreds + 21474836, 0, kHundreds + 21474836}};
    for (const auto& [newer, older, growth] : cases)
        EXPECT_EQ(ScaledVolumeDiff(newer, older), growth) << newer;
}

}  // namespace
}  // namespace terminal
