#include "transcoder/market/level2/trade_report.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/clock.h"
#include "transcoder/market/level2/test_level2.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class TradeReport : public testing::Test {
protected:
    void Cancel(Side side, int key, int price) {
        report_.AddCancelTradeData(0, side, std::array{CancelItem{key, 0, 92959, price, 300.7}});
    }
    std::vector<int> PricesOf(const CTradeReport::CancelCount& counted, int skip, size_t room) const {
        std::vector<common::CancelDetailItem> items(room);
        items.resize(report_.GetCancels(counted, items, skip));
        std::vector<int> prices;
        for (const auto& item : items) prices.push_back(int{item.price});
        return prices;
    }

    platform::ManualClock clock_{{2024, 3, 5, 9, 30, 0}};
    TestPushes pushes_;
    CTradeReport report_{pushes_, kShanghai};
};

TEST_F(TradeReport, OneSideOfARowIsReplacedAndTheRowPushed) {
    report_.AddTradeData(15, Side::kSell, std::vector<RankingItem>(12, {4, {1, 2, 3}}));
    report_.AddTradeData(15, Side::kBuy, std::vector<RankingItem>(3, {4, {5, 6, 7}}));
    clock_.Advance(2000);
    report_.AddTradeData(15, Side::kBuy, std::vector<RankingItem>(1, {-1, {8, 9, 10}}));
    for (const int outside : {-1, 16}) {
        report_.AddTradeData(outside, Side::kBuy, std::vector<RankingItem>(1, {9, {}}));
        EXPECT_FALSE(report_.Rankings().GetRow(outside));
    }

    ASSERT_EQ(pushes_.rankings.size(), 3u);
    for (const auto& row : {*report_.Rankings().GetRow(15), pushes_.rankings.back()}) {
        EXPECT_EQ(row.number, 15);
        EXPECT_EQ(row.time, 5402);
        EXPECT_EQ(row.sides.sell.count, 10);
        EXPECT_EQ(row.sides.buy.count, 1);
        EXPECT_THAT(row.sides.buy.items[0].figures, ElementsAre(8, 9, 10));
        EXPECT_THAT(row.sides.buy.items[1].figures, ElementsAre(0, 0, 0));
    }
    EXPECT_EQ(report_.Rankings().CountItems(4).buy, 1);
    EXPECT_EQ(report_.Rankings().CountItems(9).buy, 0);
    EXPECT_EQ(report_.CancelSums().GetRow(15)->time, 0);
}

TEST_F(TradeReport, EveryCancellationIsKeptAndThoseCountedKeepTheirPlaces) {
    Cancel(Side::kSell, 7, 3);
    Cancel(Side::kBuy, 7, 1);
    Cancel(Side::kBuy, 8, 99);
    Cancel(Side::kBuy, 7, 2);
    Cancel(Side::kSell, 7, 4);
    const auto counted = report_.CountCancels(7);
    Cancel(Side::kBuy, 7, 5);

    EXPECT_EQ(counted.Total(), 4);
    EXPECT_THAT(PricesOf(counted, 0, 9), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(PricesOf(counted, 1, 2), ElementsAre(2, 3));
    EXPECT_THAT(PricesOf(counted, 3, 9), ElementsAre(4));
    for (const int outside : {-1, 4, INT32_MAX}) EXPECT_THAT(PricesOf(counted, outside, 9), IsEmpty());
    EXPECT_THAT(PricesOf(report_.CountCancels(7), 0, 9), ElementsAre(1, 2, 5, 3, 4));

    common::CancelDetailItem items[2];
    ASSERT_EQ(report_.GetCancels(counted, items, 1), 2);
    EXPECT_EQ(common::RecordText(items[0]),
              common::RecordText(common::CancelDetailItem{1, 5399, 5400, 2, 300}));
    EXPECT_EQ(items[1].isBuy, 0);
}

}  // namespace
}  // namespace transcoder
