#include "transcoder/net/upstream/level2_details.h"

#include <gmock/gmock.h>

#include "common/wire/upstream_records.h"
#include "transcoder/market/level2/test_level2.h"

namespace transcoder {
namespace {

using common::UpstreamTickFlag;
using testing::ElementsAre;

// Securities 0 and 1 are indexes, 2 to 4 shares whose prices come in fen, in thousandths and in
// ten-thousandths.
struct DetailClient {
    DetailClient() {
        QuoteList quotes;
        constexpr int kUnits[] = {100, 100, 100, 1000, 10000};
        for (int i = 0; i < 5; ++i) {
            QuoteRecord quote = MakeQuote(kShanghai, i < 2 ? 0 : 1, "60000" + std::to_string(i), "");
            quote.driverUnit = kUnits[i];
            quotes.Add(quote);
        }
        store.TakeCodes(quotes);
        table.Replace(quotes);
        store.LoadTicks();
    }

    template <class... Records>
    void Take(void (*take)(const UpstreamTables&, common::Bytes), const Records&... records) {
        common::FieldWriter block(2000);
        EXPECT_TRUE((block.Write(records) && ...));
        take({host, table, &store}, block.GetBlock());
    }
    // "place time sequence price volume, " of each; the codes end with the places.
    std::string TakeTickTexts() {
        std::string text;
        for (const auto& [market, code, tick] : std::exchange(pushes.ticks, {}))
            text += common::Format("%c %d %d %d %g, ", code.back(), tick.time, tick.sequence, tick.price,
                                   tick.volume);
        return text;
    }

    platform::TestFolder folder;
    TestHost host;
    TestPushes pushes;
    QuoteTable table;
    Level2Store store{host, pushes, kShanghai, "上海Level2", table};
};

constexpr common::UpstreamTickHead kHead{1000, 93000};
constexpr UpstreamTickFlag kOther{0}, kSame{1};

TEST(Level2Details, TicksCountFromTheirHeadAndFromTheTickBefore) {
    DetailClient client;
    client.Take(TakeTicks, kHead);
    EXPECT_EQ(client.TakeTickTexts(), "");
    client.Take(TakeTicks, kHead, kOther, common::UpstreamFirstTick{2, 1, 0, 1050, 300}, kSame,
                common::UpstreamNextTick{2, 101, -1, 100}, kOther,
                common::UpstreamFirstTick{4, 3, 0, 25009, 1}, kSame, common::UpstreamNextTick{4, 1, 2, 2},
                kSame);
    EXPECT_EQ(client.TakeTickTexts(),
              "2 93000 0 10500 300, 2 93101 1 10490 100, 4 93000 0 2500 1, 4 93001 1 2501 2, ");
}

TEST(Level2Details, TicksOfNoShareAreLeftOut) {
    DetailClient client;
    for (const uint16_t place : {1, 5})
        client.Take(TakeTicks, kHead, kOther, common::UpstreamFirstTick{place, 1, 0, 1050, 300}, kSame,
                    common::UpstreamNextTick{2, 0, 0, 100}, kOther,
                    common::UpstreamFirstTick{3, 1, 0, 77, 1});
    EXPECT_EQ(client.TakeTickTexts(), "3 93000 0 77 1, 3 93000 1 77 1, ");
}

TEST(Level2Details, QueuesHaveTheVolumesThatCame) {
    const auto repeat = [](common::FieldWriter& block, int count) {
        for (int i = 1; i <= count; ++i) block.Write(common::UpstreamOrderVolume{100.0 * i});
    };
    DetailClient client;
    common::FieldWriter block(2000);
    block.Write(common::UpstreamOrderQueue{2, 0, 1050, 80});
    repeat(block, 50);
    block.Write(common::UpstreamOrderQueue{3, 7, 1050, 3});
    repeat(block, 2);
    TakeOrderQueues({client.host, client.table, &client.store}, block.GetBlock());
    const QueueSide bought = client.store.Slot(2)->queue.Held().buy;
    EXPECT_EQ(std::tuple(bought.price, bought.orders, bought.volumes[49]), std::tuple(10500, 80.0, 5000.0));
    const QueueSide sold = client.store.Slot(3)->queue.Held().sell;
    EXPECT_EQ(std::tuple(sold.price, sold.orders, sold.volumes[1], sold.volumes[2]),
              std::tuple(1050, 3.0, 200.0, 0.0));

    client.Take(TakeOrderQueues, common::UpstreamOrderQueue{5, 0, 1, 0},
                common::UpstreamOrderQueue{2, 0, 1060, 0});
    EXPECT_EQ(client.store.Slot(2)->queue.Held().buy.price, 10500);
}

TEST(Level2Details, RankingsEndWithTheirLastSecurity) {
    DetailClient client;
    common::UpstreamRanking<common::UpstreamTradeRank> trades{
        3, 1, {{4, 500, 20, 1200}, {0, 0, 0, 0}, {2, 1, 0, 0}}};
    common::UpstreamRanking<common::UpstreamCancelRank> cancels{3, 0, {{4, 93005, 25000, 600}}};
    common::UpstreamRanking<common::UpstreamCancelSum> sums{3, 1, {{4, 700}, {2, 600}}};
    client.Take(TakeTradeRankings, trades);
    client.Take(TakeCancelRankings, cancels);
    client.Take(TakeCancelSums, sums);

    const CTradeReport& report = client.store.Report();
    const auto ranked = report.Rankings().GetRow(3)->sides.buy;
    EXPECT_EQ(std::pair(ranked.count, ranked.items[2].key), std::pair(3, 2));
    EXPECT_THAT(ranked.items[0].figures, ElementsAre(500, 20, 1200));
    const auto cancelled = report.Cancels().GetRow(3)->sides.sell;
    const CancelItem item = cancelled.items[0];
    EXPECT_EQ(std::tuple(cancelled.count, item.key, item.orderTime, item.price, item.volume),
              std::tuple(1, 4, 93005, 25000, 600.0));
    EXPECT_EQ(client.store.ScalePrice(item.price, item.key), 2500);
    EXPECT_EQ(report.CancelSums().GetRow(3)->sides.buy.count, 2);

    client.Take(TakeCancelSums, common::UpstreamRanking<common::UpstreamCancelSum>{3, 1, {}});
    EXPECT_EQ(report.CancelSums().GetRow(3)->sides.buy.count, 0);
}

}  // namespace
}  // namespace transcoder
