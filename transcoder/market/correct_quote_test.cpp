#include "transcoder/market/correct_quote.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_road.h"

namespace transcoder {
namespace {

class CorrectQuoteTest : public testing::Test {
protected:
    bool SetLast(int position, uint32_t last) {
        return CorrectQuote(market.context, market.writer, position,
                            [&](L2SnapshotRecord& stock) { stock.last = last; });
    }
    std::string Read(RealtimeFile file) const { return ReadWhole(market.context.files.PathOf(file)); }
    std::vector<uint32_t> Ticks() const {
        return TickPrices(Read(RealtimeFile::kTick), market.context.day->layout, 0);
    }

    TestRoad market{kShanghai,
                    {MakeQuote(kShanghai, 0, "000001", "指数"), MakeQuote(kShanghai, 1, "600000", "一")}};
};

TEST_F(CorrectQuoteTest, ReachesFilesAndBroadcastAndKeepsTheHead) {
    MarketDay& day = *market.context.day;
    market.Update(MakeTrade(kShanghai, 1, "600000", 10100, 500));
    day.ChangeShown(1, [](L2SnapshotRecord& stock) { SetText(stock.status, " C  "); });
    market.host.broadcast.clear();
    const common::TrendRecord trend = day.trends[1];
    ASSERT_TRUE(SetLast(1, 9900));

    const std::string now = Read(RealtimeFile::kNow).substr(sizeof(common::NowRecord));
    EXPECT_EQ(now, common::RecordText(day.Now(1)));
    EXPECT_EQ(now.substr(1, 8), "600000 C");
    EXPECT_EQ(uint32_t{day.Now(1).last}, 9900u);
    EXPECT_NE(common::RecordText(day.trends[1]), common::RecordText(trend));
    EXPECT_EQ(market.host.broadcast.size(), 1u);
    EXPECT_EQ(Ticks(), (std::vector<uint32_t>{10100, 9900}));
}

TEST_F(CorrectQuoteTest, WritesNoTickWithoutAPrice) {
    ASSERT_TRUE(SetLast(1, 0));
    EXPECT_TRUE(Ticks().empty());
}

TEST_F(CorrectQuoteTest, RefusesOtherPositionsAndAClosedMarket) {
    EXPECT_FALSE(SetLast(-2, 9900));
    EXPECT_FALSE(SetLast(2, 9900));
    market.context.files.CloseRealtimeFiles();
    EXPECT_FALSE(SetLast(1, 9900));
    EXPECT_EQ(uint32_t{market.Stock(1).last}, 0u);
}

}  // namespace
}  // namespace transcoder
