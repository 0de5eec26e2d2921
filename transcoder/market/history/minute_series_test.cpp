#include "transcoder/market/history/minute_series.h"

#include <gmock/gmock.h>

#include "transcoder/market/history/test_close.h"

namespace transcoder {
namespace {

using common::TickBlockHead;

TEST(MinuteSeries, ADamagedChainEndsAtItsLastReadableTick) {
    constexpr int kBlock = 6 + 500 * 20;
    struct Case {
        // The head of the second of three blocks, which lies behind the first ones of both stocks.
        TickBlockHead head;
        int length;
        size_t ticks;
        const char* logged;
    };
    for (const Case& item :
         {Case{{500, 3 * kBlock}, 4 * kBlock, 1010, ""},
          {{500, 2 * kBlock}, 4 * kBlock, 1000, "Next[20012] RecNum[500] lastoffset[20012]!"},
          {{500, 0}, 4 * kBlock, 1000, "Next[0] RecNum[500] lastoffset[20012]!"},
          {{9000, 3 * kBlock}, 4 * kBlock, 1010, "Market[0][0] Next[20012] RecNum[9000] Error"},
          {{500, 9 * kBlock}, 4 * kBlock, 1000, "Read Market[0][0] TICKHEAD Failed"},
          {{500, 3 * kBlock}, 2 * kBlock + 50, 502, "TickData Failed, [40]/[10000]!"}}) {
        TestClose market(kShanghai,
                         {MakeQuote(kShanghai, 1, "600000", ""), MakeQuote(kShanghai, 1, "600001", "")});
        for (int i = 1; i <= 1010; ++i) market.Trade(i / 10, 0, 10000, i);
        market.context.files.Write(RealtimeFile::kTick, 2 * kBlock, common::RecordBytes(item.head), 0);
        market.context.files.SetLength(RealtimeFile::kTick, item.length);

        const ClosedMarket closed = market.Close();
        MinuteSeries series(closed);
        const auto slots = series.BuildMinuteTrend(0);
        EXPECT_EQ(series.Ticks().size(), item.ticks) << item.logged;
        EXPECT_EQ(uint32_t{slots[item.ticks / 10].volume}, item.ticks);
        EXPECT_THAT(market.Errors(), testing::HasSubstr(item.logged));
        EXPECT_EQ(market.Errors().empty(), *item.logged == 0);
    }
}

TEST(MinuteSeries, TakesOnlyHongKongsOwnTicksAndThoseBeforeTheOpenForIt) {
    TestClose market(kHongKong, {MakeQuote(kHongKong, 1, "00001", "")});
    const auto add = [&](int trend, uint32_t price, char type) {
        common::TickRecord tick{};
        tick.trendIndex = static_cast<uint16_t>(trend);
        tick.price = price;
        tick.tradeCount = type;
        market.writer.tickFile.AddTick(0, tick);
    };
    add(-10, 100, 0);
    add(241, 200, 0);
    add(1, 300, 0);
    add(1, 400, 'Y');

    const ClosedMarket closed = market.Close();
    MinuteSeries series(closed);
    const auto slots = series.BuildMinuteTrend(0);
    EXPECT_EQ(series.Ticks().size(), 2u);
    EXPECT_EQ(uint32_t{slots[0].price}, 100u);
    EXPECT_EQ(uint32_t{slots[1].price}, 300u);
}

}  // namespace
}  // namespace transcoder
