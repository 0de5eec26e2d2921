#include "terminal/core/tables/market_settings.h"

#include <gmock/gmock.h>

#include "terminal/core/base/test_root.h"
#include "terminal/core/tables/test_tables.h"

namespace terminal {
namespace {

using ::testing::ElementsAre;
using ::testing::FieldsAre;

class MarketSettings : public ::testing::Test {
protected:
    MarketSettings() {
        MakeMainland(tables);
        MakeMarket(
            tables, kShanghai,
            {{"指数", {"000001", "000300"}}, {"Ａ股", {"600000"}}, {"附加", {"000300", "H11001", "930001"}}});
        MakeMarket(
            tables, kFutures,
            {{"股指期货", {"806001"}}, {"国债期货", {"713001"}}, {"国债连续", {"714001"}}, {"商品期货"}});
    }

    const ExtraCategoryInfo& LoadExtra(const std::string& text) {
        PutFile(ConfigPath("ZSKIND.INI"), text);
        LoadExtraCategory(tables);
        return tables.ExtraCategory();
    }

    std::vector<int> Groups() const {
        std::vector<int> groups;
        for (const QuoteSlot& slot : tables.Stocks(kShanghai)) groups.push_back(slot.group);
        return groups;
    }

    const TestRoot root;
    QuoteTables tables;
};

TEST_F(MarketSettings, SetsTheExtraCategoryApartWithItsGroups) {
    const auto& extra = LoadExtra(
        "[Mirk指数]\r\n 类别 = 18\r\n"
        "[规模指数系列]\r\n0,000300 ;大盘\r\n0,600000\r\n0,9300011\r\n"
        "[右框内容]\r\n0,000001 2,000001 1,999999\r\n1,000002\r\n"
        "[债券]\r\n0, H11001");
    EXPECT_EQ(std::tie(extra.name, extra.mode, extra.category), std::tuple("Mirk指数", 2, 2));
    EXPECT_THAT(extra.groups, ElementsAre("规模指数", "债券"));
    EXPECT_THAT(Groups(), ElementsAre(-1, 0, 1, -1));
    EXPECT_EQ(extra.linked, (std::array<StockRef, 8>{{{kShanghai, 0, 0}, {}, {}, {kShenzhen, 1, 1}}}));
    EXPECT_EQ(tables.Market(kShanghai).categoryCount, 2);
}

TEST_F(MarketSettings, TakesEightGroups) {
    const auto& extra = LoadExtra("[Wesk]\n类别=2\n[1][2][3][4][5][6][7][8]\n0,930001\n[9]\n0,H11001\n");
    EXPECT_EQ(extra.groups.size(), 8u);
    EXPECT_THAT(Groups(), ElementsAre(-1, -1, -1, 7));
}

TEST_F(MarketSettings, LosesNoCategoryToAnExtraOneThatCantBe) {
    for (const std::string rest :
         {"类别=0\n[组]\n", "类别=3\n[组]\n", "类别=1\n[组]\n", "种类=2\n[组]\n", "类别=2\n"}) {
        const auto& extra = LoadExtra("[Brel]\n" + rest + "0,600000\n0,930001\n");
        EXPECT_EQ(extra.mode, 1);
        EXPECT_FALSE(extra.IsDefined()) << rest;
        EXPECT_EQ(tables.Market(kShanghai).categoryCount, 3);
        EXPECT_THAT(Groups(), ::testing::Each(-1));
    }
}

TEST_F(MarketSettings, GivesFuturesTheUnitOfTheirCodesStart) {
    PutFile(ConfigPath("MERVO.INI"),
            "[Other]\r\n806=1\r\n[KindUnit]\r\n713=10000\r\n714=0\r\n80=5\r\n[x]\r\n714=2");
    EXPECT_THAT(LoadTradingUnits(tables), ElementsAre(300, 10000, 300));
}

TEST_F(MarketSettings, CountsVolumesOnceFromTheirDateOn) {
    PutFile(ConfigPath("QIHUO.INI"),
            "[SINGLE_VOLUME]\r\n国债=20240305\r\n商品期货=20240306\r\n商品=0\r\n=20200101\r\n");
    const auto divisors = LoadVolumeDivisors(tables);
    EXPECT_THAT(std::span(divisors).first(5), ElementsAre(1, 1, 1, 2, 2));
}

TEST_F(MarketSettings, ReadsTheGroupsOfFutures) {
    const StockRef leader(kShanghai, 0, 1);
    EXPECT_THAT(LoadFuturesGroups(tables, leader), ElementsAre(FieldsAre(leader, "3")));

    PutFile(ConfigPath("GZQH.INI"),
            "[INDEX]\r\nCOUNT=5\r\n;market,code,prefix\r\n1,399004,8060 ;\r\n0,999999,7130001\r\n");
    EXPECT_THAT(LoadFuturesGroups(tables, leader),
                ElementsAre(FieldsAre(StockRef(kShenzhen, 0, 1), "8060"), FieldsAre(leader, "713000")));

    std::string many = "[INDEX]\nCOUNT=15\n";
    for (int i = 0; i < 15; ++i) many += "0,000001,8\n";
    PutFile(ConfigPath("GZQH.INI"), many);
    EXPECT_EQ(LoadFuturesGroups(tables, leader).size(), 10u);
}

}  // namespace
}  // namespace terminal
