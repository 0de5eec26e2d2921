/*
 * Plays a Shanghai Level-2 driver and checks where its items end up. MakeShanghaiItems builds nine
 * items that carry the same number, and Seen reads it back from nine places in the same order, so
 * the test of a cut push can tell which items were applied. The other tests cover report rows with
 * unknown securities and the conversion of prices and reference values by category.
 */
#include "transcoder/drivers/shanghai_level2.h"

#include <gmock/gmock.h>

#include "transcoder/drivers/test_level2_adapter.h"

namespace transcoder {
namespace {

using common::ShanghaiL2Item;
using testing::ElementsAre;

constexpr int kRow = 3;

// Positions matter to the report's keys: 600000 is at 1 and 600001 at 2.
struct ShanghaiL2 : TestLevel2Adapter<TqDrvShL2> {
    ShanghaiL2() : TestLevel2Adapter(kShanghaiL2Role, "played_shanghail2.so", "TqShL2") {
        // Seen reads the first HLT entry, so there has to be one.
        played.tables[common::kHltData].Add(WithCode<HltRecord>("600000"));
        // The other one has no trade yet.
        PlayedTable& stocks = played.tables[common::kStockL2Data] = {};
        // The played table was emptied just before, which leaves the two stocks added here.
        stocks.Add(MakeL2Record(kShanghaiSecurities[1], 0));
        common::StockSnapshotL2Record untraded{};
        untraded.prevClose = kShanghaiSecurities[2].prevClose;
        stocks.Add(WithCode("600001", untraded));
    }

    // The numbers of MakeShanghaiItems.
    std::vector<double> Seen() const {
        // Holding the set keeps the report valid while it is read.
        const std::shared_ptr<const Level2Set> set = adapter->GetLevel2();
        const CTradeReport& report = set->Report();
        const HeldTicks ticks = Slot("600000")->ticks.Held();
        common::TickItem tick{};
        // Starts at the last tick, so that just the newest one is read.
        ticks.GetTicks(std::span(&tick, 1), ticks.GetCount() - 1);
        return {Quote("000001").volume,
                static_cast<double>(tick.volume),
                report.Rankings().GetRow(kRow)->sides.buy.items[0].figures[0],
                report.Cancels().GetRow(kRow)->sides.buy.items[0].volume,
                report.CancelSums().GetRow(kRow)->sides.sell.items[0].volume,
                Slot("600000")->queue.Held().buy.volumes[0],
                Quote("600001").bids[0].volume,
                static_cast<double>(adapter->GetHltInfo()[0].values[0]),
                Quote("600000").volume};
    }
};

// Fills three entries: the given security, a known one and one that the driver doesn't have. The
// first decides whether the row counts, the third shows what an unknown one becomes. Further
// entries stay blank.
template <class Record>
Record MakeReportRow(std::string_view first, uint8_t side) {
    Record record{};
    record.row = kRow;
    record.side = side;
    first.copy(record.entries[0].code, 6);
    std::string_view("600001").copy(record.entries[1].code, 6);
    std::string_view("999999").copy(record.entries[2].code, 6);
    return record;
}

// One of each but the market's status.
std::vector<std::string> MakeShanghaiItems(int number) {
    common::IndexRecord index = MakeIndexRecord(kShanghaiSecurities[0], 0);
    index.volume = number;
    auto ranking = MakeReportRow<common::OrderRankingRecord>("600000", 1);
    // The assignment replaces the whole entry, so its code is given again. The fraction of 3.9 is
    // there to be cut off.
    ranking.entries[0] = {{'6', '0', '0', '0', '0', '0'}, number, 2, 3.9};
    auto cancels = MakeReportRow<common::CancelRankingRecord>("600000", 1);
    cancels.entries[0].orderTime = 92959;
    cancels.entries[0].price = 123456;
    cancels.entries[0].volume = number;
    // Side 0 is sell in a report's row, which is why Seen looks for the cancel sums on that side.
    auto cancelSums = MakeReportRow<common::CancelTotalRecord>("600000", 0);
    cancelSums.entries[0].volume = number;
    // The record states all orders, but at most 50 volumes follow it, as VolumeBytes expects. Of
    // the two levels below, the first has number + 1 as its volume, so it would show in Seen if
    // the last one didn't replace it.
    const auto makeLevel = [](uint32_t price, int orders, int volume) {
        return std::string(common::RecordText(common::ShQueueLevel{price, static_cast<uint16_t>(orders)})) +
               MakeQueueVolumes(std::min(orders, 50), volume);
    };
    common::StockSnapshotL2Record stock = MakeL2Record(kShanghaiSecurities[1], 0);
    stock.volume = number;
    // The order is that of Seen; an item added here needs its place there too.
    return {
        MakePushItem(ShanghaiL2Item::kIndex, index),
        MakePushItem(ShanghaiL2Item::kTrade,
                     WithCode<common::ShTickTradeRecord>("600000", {{}, 1, 93000, 10010, number})),
        MakePushItem(ShanghaiL2Item::kOrderRanking, ranking),
        MakePushItem(ShanghaiL2Item::kCancelRanking, cancels),
        MakePushItem(ShanghaiL2Item::kCancelTotal, cancelSums),
        MakePushItem(ShanghaiL2Item::kOrderQueue, WithCode<common::ShOrderQueueRecord>("600000", {{}, 0, 2}),
                     makeLevel(10010, 2, number + 1) + makeLevel(10000, 60, number)),
        MakePushItem(ShanghaiL2Item::kAuction,
                     WithCode<common::AuctionRecord>("600001", {{}, 8010, number, 20, 30})),
        MakePushItem(ShanghaiL2Item::kHltValues,
                     WithCode<common::HltValueRecord>("600000", {{}, {number, 5}})),
        MakePushItem(ShanghaiL2Item::kStock, stock)};
}

// Sends every item once with the number 7, which then turns up as a volume or figure in each
// place.
TEST(ShanghaiLevel2, AppliesEveryItem) {
    ShanghaiL2 test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.OpenMarket();
    test.PushItems(MakeShanghaiItems(7));

    const QuoteRecord quote = test.Quote("600000");
    EXPECT_EQ(FiguresOf(quote), "10000 10000 10060 10000 10000 7 0");
    EXPECT_EQ(Values(quote.avgBidPrice, quote.avgAskPrice, quote.totalBidVolume, quote.totalAskVolume),
              std::tuple(9950u, 10050u, 5000.0, 7000.0));
    EXPECT_EQ(Values(quote.bids[9].price, quote.bids[9].volume, quote.asks[9].price, quote.limitUp),
              std::tuple(9900u, 500.0, 10100u, 11000u));
    EXPECT_EQ(test.Ticks("600000"), "5400 10010 7, ");
    const QueueSide queue = test.Slot("600000")->queue.Held().buy;
    // The second level, 10000 with 60 orders, has replaced the first. Index 49 is the last of the
    // 50 volumes sent.
    EXPECT_EQ(Values(queue.price, queue.orders, queue.volumes[49]), std::tuple(10000, 60.0, 7.0));
    // Both levels were pushed on, though the slot holds just the last.
    EXPECT_EQ(test.pushes.queues.size(), 2u);

    const QuoteRecord auction = test.Quote("600001");
    // The auction leaves the traded figures at zero; 8000 is the previous close.
    EXPECT_EQ(FiguresOf(auction), "8000 0 0 0 0 0 0");
    // The auction's price and volume stand first on both sides, 8010x7, while 20 and 30 become
    // second levels without a price.
    EXPECT_EQ(LevelsOf(auction), "8010x7 0x20 0x0 0x0 0x0 8010x7 0x30 0x0 0x0 0x0 ");

    const auto set = test.adapter->GetLevel2();
    const CTradeReport& report = set->Report();
    const auto ranking = report.Rankings().GetRow(kRow)->sides.buy.items;
    EXPECT_THAT(ranking[0].figures, ElementsAre(7, 2, 3));
    // Keys are positions; 999999 has none and gets -1 without costing the row its place.
    EXPECT_EQ(Values(ranking[0].key, ranking[1].key, ranking[2].key), std::tuple(1, 2, -1));
    const CancelItem cancel = report.Cancels().GetRow(kRow)->sides.buy.items[0];
    EXPECT_EQ(Values(cancel.key, cancel.orderTime, cancel.price), std::tuple(1, 92959, 123456));
    EXPECT_EQ(report.CancelSums().GetRow(kRow)->sides.sell.items[0].volume, 7);

    // Index, auction and stock items hand on a snapshot, in the order of the push. Trades, queues
    // and report rows don't.
    std::vector<std::string> pushed;
    for (const L2SnapshotRecord& stock : test.host.pushed) pushed.emplace_back(stock.Code());
    EXPECT_THAT(pushed, ElementsAre("000001", "600001", "600000"));
}

// ApplyItems stops at the first item that isn't whole: those before the cut must show their new
// number, those from there on must not.
TEST(ShanghaiLevel2, AppliesTheWholeItemsOfACutPush) {
    ShanghaiL2 test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.CutEverywhere(MakeShanghaiItems, [&] { return test.Seen(); });
}

TEST(ShanghaiLevel2, ARowWhoseFirstSecurityIsUnknownSaysNothing) {
    ShanghaiL2 test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.PushItems(
        {MakePushItem(ShanghaiL2Item::kOrderRanking, MakeReportRow<common::OrderRankingRecord>("999999", 1)),
         MakePushItem(ShanghaiL2Item::kCancelRanking,
                      MakeReportRow<common::CancelRankingRecord>("600000", 1))});
    const auto set = test.adapter->GetLevel2();
    // 999999 comes first, so the row is dropped although its second security is known.
    EXPECT_EQ(set->Report().Rankings().GetRow(kRow)->sides.buy.count, 0);
    // Once the first security is known all ten entries count, the unknown and blank ones included.
    EXPECT_EQ(set->Report().Cancels().GetRow(kRow)->sides.buy.count, 10);
}

TEST(ShanghaiLevel2, ConvertsDetailsByTheUnitOfTheCategory) {
    struct Case {
        const char* type;
        int decimals;
        int price;
        const char* ticks;
        int refValue;
    };
    // The price 12345 is brought to three decimals: two decimals give 123450, three leave it, four
    // give 1234 with the rest cut off. The reference value 1234 depends on the category instead:
    // 12 for the shares, 1234 for the ETF and 123 for the last one.
    const Case cases[] = {{"上证Ａ股", 2, 123450, "5400 123450 1, ", 12},
                          {"上证Ａ股", 3, 12345, "5400 12345 1, ", 12},
                          {"上证Ａ股", 4, 1234, "5400 1234 1, ", 12},
                          {"上证ETF", 3, 12345, "5400 12345 1, ", 1234},
                          {"上证回购", 3, 12345, "5400 12345 1, ", 123}};
    for (const auto& [type, decimals, price, ticks, refValue] : cases) {
        ShanghaiL2 test;
        test.played.types[1] = MakeMarketType(type);
        test.played.types[1].decimals = static_cast<uint8_t>(decimals);
        ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
        common::StockSnapshotL2Record stock{};
        stock.refValue = 1234;
        test.PushItems({MakePushItem(ShanghaiL2Item::kTrade,
                                     WithCode<common::ShTickTradeRecord>("600000", {{}, 1, 93000, 12345, 1})),
                        MakePushItem(ShanghaiL2Item::kStock, WithCode("600000", stock))});
        EXPECT_EQ(test.adapter->ScalePrice(12345, 1), price) << type << decimals;
        EXPECT_EQ(test.Ticks("600000"), ticks) << type << decimals;
        EXPECT_EQ(+test.Quote("600000").refValue, refValue) << type << decimals;
        // Position -1 belongs to no security, so there is no unit to convert by and the price
        // stays.
        EXPECT_EQ(test.adapter->ScalePrice(12345, -1), 12345);
    }
}

}  // namespace
}  // namespace transcoder
