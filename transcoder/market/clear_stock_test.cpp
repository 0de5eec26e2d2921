#include "transcoder/market/clear_stock.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "transcoder/market/test_road.h"

namespace transcoder {
namespace {

const std::vector<QuoteRecord> kStocks = {
    MakeQuote(kShanghai, 0, "000001", "指数"), MakeQuote(kShanghai, 1, "600000", "一"),
    MakeQuote(kShanghai, 1, "600001", "二"), MakeQuote(kShanghai, 1, "651001", "三"),
    MakeQuote(kShanghai, 8, "510050", "50ETF")};

void TradeTimes(TestRoad& market, int position, int count) {
    const QuoteRecord& stock = kStocks[position];
    for (int i = 0; i < count; ++i)
        market.Update(MakeTrade(kShanghai, stock.category, stock.Code(), 10100 + position,
                                market.Stock(position).volume + 100));
}

// The prices of a stock's ticks, by its chain in the file.
std::vector<uint32_t> Ticks(const TestRoad& market, int position) {
    const std::string content = ReadWhole(market.context.files.PathOf(RealtimeFile::kTick));
    return TickPrices(content, market.context.day->layout, position - 1);
}

TEST(ClearStock, LeavesTheSeriesAsIfTheSecurityHadNotTraded) {
    const auto seriesOf = [](int silent, int cleared) {
        TestRoad market(kShanghai, kStocks);
        for (const uint16_t minute : {601, 602}) {
            for (int position = 0; position < 5; ++position)
                TradeTimes(market, position, position == silent ? 0 : 1);
            market.writer.WriteMinute(minute);
        }
        EXPECT_EQ(ClearStock(market.context, market.writer, cleared), cleared >= 0 && cleared < 5);
        const common::RealtimeLayout& layout = market.context.day->layout;
        const auto read = [&](RealtimeFile file) { return ReadWhole(market.context.files.PathOf(file)); };
        // An index has figures of its members; stocks are compared without it.
        const size_t from = silent > 0 || (cleared > 0 && cleared < 5) ? layout.IndexTrend(1, 0) : 0;
        const auto& bars = market.context.day->stockBars;
        return read(RealtimeFile::kTrend).substr(from) + read(RealtimeFile::kIndexBars) +
               read(RealtimeFile::kStockBars) + std::string(common::TextOf(common::ArrayBytes(bars)));
    };
    for (const int position : {0, 2, 4})
        EXPECT_TRUE(seriesOf(-1, position) == seriesOf(position, -1)) << position;
    EXPECT_TRUE(seriesOf(-1, 5) == seriesOf(-1, -1));
    EXPECT_FALSE(seriesOf(-1, 0) == seriesOf(-1, -1));
}

TEST(ClearStock, TheNextTickBeginsItsOwnChain) {
    const platform::ManualClock clock({2024, 3, 5, 10, 0, 0});
    for (const bool caches : {false, true}) {
        TestRoad market(kShanghai, kStocks, {.CacheTick = caches, .TickCacheCount = 7});
        TradeTimes(market, 1, 2);
        TradeTimes(market, 2, 2 * common::kTicksPerBlock + 3);
        ASSERT_TRUE(ClearStock(market.context, market.writer, 2));
        EXPECT_TRUE(Ticks(market, 2).empty());

        TradeTimes(market, 2, common::kTicksPerBlock + 1);
        market.writer.tickFile.FlushAllTicks();
        EXPECT_EQ(Ticks(market, 1), std::vector<uint32_t>(2, 10101));
        EXPECT_EQ(Ticks(market, 2), std::vector<uint32_t>(common::kTicksPerBlock + 1, 10102));
    }
}

TEST(ClearStock, KeepsWhatNoQuoteBringsBack) {
    for (const int position : {1, 3}) {
        TestRoad market(kShanghai, kStocks);
        MarketDay& day = *market.context.day;
        const bool isSettledDaily = position == 3;
        day.ChangeShown(position, [&](L2SnapshotRecord& stock) {
            stock.baseCategory = 2;
            stock.newsFlag = 1;
            SetText(stock.status, " C  ");
            stock.avgVolume5 = 5;
            stock.totalShares = 6;
            stock.floatShares = 7;
            stock.listingDate = 19990101;
            stock.prevClose = stock.limitUp = stock.limitDown = isSettledDaily ? 9000 : 0;
        });
        const L2SnapshotRecord before = market.Stock(position);
        TradeTimes(market, position, 2);
        market.host.broadcast.clear();
        ASSERT_TRUE(ClearStock(market.context, market.writer, position));

        ASSERT_EQ(market.host.broadcast.size(), 1u) << "terminals clear it too";
        EXPECT_TRUE(common::RecordText(market.Stock(position)) == common::RecordText(before)) << position;
        EXPECT_EQ(day.Member(position).volume, 0);
        const std::string now =
            ReadWhole(market.context.files.PathOf(RealtimeFile::kNow)).substr(position * 128, 128);
        EXPECT_EQ(now, common::RecordText(day.Now(position)));
        EXPECT_EQ(now.substr(1, 8), std::string(before.Code()) + " C");
        EXPECT_EQ(uint32_t{day.Now(position).last}, 0u);
    }
}

TEST(ClearStock, RefusesAClosedMarket) {
    TestRoad market(kShanghai, kStocks);
    TradeTimes(market, 1, 1);
    market.context.files.CloseRealtimeFiles();
    EXPECT_FALSE(ClearStock(market.context, market.writer, 1));
    EXPECT_EQ(uint32_t{market.Stock(1).last}, 10101u);
}

}  // namespace
}  // namespace transcoder
