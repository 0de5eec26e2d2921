#include "terminal/quotes/trend/broker_grid.h"

#include "terminal/core/base/test_dbf.h"
#include "terminal/core/tables/test_data_tree.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

constexpr TrendLayout kLayout{TrendKind::kBrokerGrid, {68, 8, 396, 310}, 116, {18, 12}, 310, {17, 5}};
constexpr StockRef kStock(kHongKong, 1, 1);

class BrokerGridTest : public TerminalTest {
protected:
    BrokerGridTest() {
        MakeMarket(tables, kHongKong, {{"指数"}, {"主板", {"00001", "00002"}}});
        tables.ChangeSlot(kStock)->bids[0].price = 9950;
        tables.ChangeSlot(kStock)->asks[0].price = 10050;
        PutFile(ConfigPath("HKBROKER.DBF"),
                MakeDbf({"S1", "S2", "S3"}, {{"样本证券公司", "100", "129"}, {"范例", "120", "4000"}}));
        PutRecord(path, 256, common::BrokerQueues{});
        for (const auto& [cell, value] : {std::pair{0, 123}, {1, -1}, {8, 4000}}) PutCell(0, cell, value);
        for (const auto& [cell, value] : {std::pair{0, -2}, {39, 130}}) PutCell(1, cell, value);
        grid.DrawFrame(kLayout);
        grid.DrawQueues(kLayout, kStock);
    }

    void PutCell(int side, int cell, int16_t value) {
        PutRecord(path, 256 + 2 + 81 * side + 2 * cell, value);
    }
    std::string Head() { return screen.Text({22, 321, 452, 337}); }
    std::string Row(int row) { return screen.Text({22, 344 + 12 * row, 452, 351 + 12 * row}); }
    bool IsFramed(Point corner) { return screen.GetPicture().GetPixel(corner) != platform::kBlack; }

    const std::string path = BuildMarketFilePath(kHongKong, MarketFile::kBrokerQueues);
    BrokerGrid grid{terminal};
};

TEST_F(BrokerGridTest, FillsItsColumnsFromTheTop) {
    EXPECT_EQ(screen.Text({3, 339, 20, 440}), "经\n纪\n排\n位");
    EXPECT_EQ(Head(), "买入价 9.95 样本证券公司 卖出价 10.05");
    EXPECT_EQ(Row(0), "0123 4000 -- -- -- +2s -- -- -- --");
    EXPECT_EQ(Row(1), "-1s -- -- -- -- -- -- -- -- --");
    EXPECT_EQ(Row(7), "-- -- -- -- -- -- -- -- -- 0130");
}

TEST_F(BrokerGridTest, SelectionGoesRoundAndNamesOnlyItsBroker) {
    // The names were read already.
    PutFile(ConfigPath("HKBROKER.DBF"), "");
    grid.MoveSelection(Step::kBack);
    EXPECT_EQ(Head(), "买入价 9.95 卖出价 10.05 范例");
    EXPECT_TRUE(IsFramed({444, 437}));
    EXPECT_FALSE(IsFramed({28, 341}));

    for (int i = 0; i < 2; ++i) grid.MoveSelection(Step::kForward);
    EXPECT_EQ(Head(), "买入价 9.95 卖出价 10.05");

    for (int i = 0; i < 7; ++i) grid.MoveSelection(Step::kForward);
    grid.DrawQueues(kLayout, kStock);
    EXPECT_EQ(Head(), "买入价 9.95 范例 卖出价 10.05");
    EXPECT_TRUE(IsFramed({69, 341}));
}

TEST_F(BrokerGridTest, KeepsWhatCannotBeReadAgainOnlyForTheSameStock) {
    std::filesystem::remove_all("../../SYSDATA");
    tables.ChangeSlot(kStock)->bids[0].price = 9960;
    grid.DrawQueues(kLayout, kStock);
    EXPECT_THAT(Head(), testing::StartsWith("买入价 9.96 样本证券公司"));
    EXPECT_THAT(Row(0), testing::StartsWith("0123"));

    grid.DrawQueues(kLayout, {kHongKong, 1, 0});
    grid.MoveSelection(Step::kForward);
    EXPECT_EQ(Head(), "买入价 -- 卖出价 --");
    EXPECT_EQ(Row(0), "");
}

}  // namespace
}  // namespace terminal
