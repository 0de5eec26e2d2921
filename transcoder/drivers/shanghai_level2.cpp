/*
 * Ties Shanghai's Level-2 driver to the shared adapter. Constant tables give the length of every
 * push item and the method that takes it, and kShL2 hands them to the base together with names,
 * codes and settings. Items have the fixed size of their record except the order queue, which is
 * measured first and parsed again when it is applied. Trades and queues end in the slot of their
 * security, rankings and cancels in rows of the report, where a security is known by its position
 * in quotes_.
 */
#include "transcoder/drivers/shanghai_level2.h"

#include <algorithm>
#include <cmath>

#include "transcoder/drivers/shared_tables.h"

namespace transcoder {
namespace {

using common::ShanghaiL2Item;

// A level may count more orders than it has volumes for: with a limit of 50, a level of 60 orders
// is followed by 50 volumes, 400 bytes.
size_t VolumeBytes(const common::ShQueueLevel& level) {
    return std::min<size_t>(level.orderCount, level.kMostVolumes) * sizeof(int64_t);
}

// Finds the length by reading through the item: its record, then each level with its volumes. When
// the push is cut short the result is 0, which makes ApplyItems stop.
size_t MeasureQueue(common::Bytes rest) {
    common::ByteReader reader(rest);
    const auto queue = reader.Read<common::ShOrderQueueRecord>();
    for (int i = 0; i < queue.levelCount; ++i) reader.Take(VolumeBytes(reader.Read<common::ShQueueLevel>()));
    return reader.Ok() ? reader.Position() : 0;
}

// The cast holds because kItems is used for this adapter alone. The item is just as long as
// MeasureQueue found, so its levels are whole.
void ApplyQueue(DriverAdapter& adapter, common::Bytes item) {
    static_cast<TqDrvShL2&>(adapter).SetOrderQueueItem(item);
}

constexpr ItemKind kIndexes = ItemFor<&TqDrvShL2::ApplyIndexItem>::kKind;

constexpr ItemTable kItems =
    MakeItems({{ShanghaiL2Item::kMarketStatus, kMarketStatusItem},
               {ShanghaiL2Item::kIndex, kIndexes},
               {ShanghaiL2Item::kTrade, ItemFor<&TqDrvShL2::AddTradeTick>::kKind},
               {ShanghaiL2Item::kOrderRanking, ItemFor<&TqDrvShL2::ApplyOrderRanking>::kKind},
               {ShanghaiL2Item::kCancelRanking, ItemFor<&TqDrvShL2::ApplyCancelRanking>::kKind},
               {ShanghaiL2Item::kCancelTotal, ItemFor<&TqDrvShL2::ApplyCancelTotals>::kKind},
               {ShanghaiL2Item::kOrderQueue, {.apply = ApplyQueue, .measure = MeasureQueue}},
               {ShanghaiL2Item::kAuction, ItemFor<&TqDrvShL2::ApplyAuctionItem>::kKind},
               {ShanghaiL2Item::kHltValues, kHltValuesItem},
               {ShanghaiL2Item::kStock, kLevel2Stocks.item}});

constexpr PushKind kPushes[] = {{common::kShanghaiL2Push, &kItems},
                                {common::kStatusPush, &kShanghaiStatusItems}};

const AdapterKind kShL2{.market = kShanghai,
                        .name = "上海Level2",
                        .section = "TqShL2",
                        .library = "",
                        .queueKey = "L2MAXAPPLYQUEUESIZE",
                        .queueKilobytes = 1024,
                        .threadName = "ShLevel2",
                        .logName = "shl2",
                        .sourceCode = 10,
                        .overflowCode = 0xB1000005,
                        .driverMarket = common::kShanghaiL2Market,
                        .circuitBreakers = common::kCircuitBreakerL2Data,
                        .interestRate = 1,
                        .indexes = kIndexes,
                        .stocks = kLevel2Stocks,
                        .sideTables = SideTablesOf(kShanghai),
                        .pushes = kPushes};

}  // namespace

// With kTrades the ticks come from the trade items; with the other source AddTrade would drop
// them.
TqDrvShL2::TqDrvShL2(MarketHost& host, Level2Pushes& pushes)
    : Level2Adapter(host, pushes, kShL2, FunctionsOf<TqDrvShL2>::Get(), TickSource::kTrades) {}

// The last level stays: the best one.
void TqDrvShL2::SetOrderQueueItem(common::Bytes item) {
    common::ByteReader reader(item);
    const auto record = reader.Read<common::ShOrderQueueRecord>();
    QuoteRecord quote;
    Level2Slot* const slot = Find(record, quote);
    if (!slot) return;
    for (int i = 0; i < record.levelCount; ++i) {
        const auto level = reader.Read<common::ShQueueLevel>();
        // Side 0 is buy here, but sell in the rows that AddRow takes.
        SetQueue(slot->queue, record.side == 0 ? Side::kBuy : Side::kSell, PriceOfStock(level.price, quote),
                 level.orderCount, reader.Take(VolumeBytes(level)));
    }
}

// A row whose first security the driver doesn't have says nothing.
template <class Item, class Record, class Make>
void TqDrvShL2::AddRow(const Record& record, void (CTradeReport::*add)(int, Side, std::span<const Item>),
                       Make make) {
    std::array<Item, kRowLength> items;
    // Whatever negative number Find gives, an unknown security gets the key -1. After the first
    // entry such keys stay in the row, so that the others keep their places.
    for (size_t i = 0; i < items.size(); ++i)
        items[i] = make(record.entries[i], std::max(quotes_.Find(CodeOfRecord(record.entries[i])), -1));
    if (items[0].key < 0) return;
    (store_.Report().*add)(record.row, record.side != 0 ? Side::kBuy : Side::kSell, items);
}

void TqDrvShL2::ApplyOrderRanking(const common::OrderRankingRecord& record) {
    // The third figure loses its fraction: 3.9 becomes 3.
    AddRow(record, &CTradeReport::AddTradeData, [](const auto& entry, int position) {
        return RankingItem{position,
                           {static_cast<double>(entry.figure1), static_cast<double>(entry.figure2),
                            std::trunc(entry.figure3)}};
    });
}

void TqDrvShL2::ApplyCancelRanking(const common::CancelRankingRecord& record) {
    // The price goes in as it was sent, without the conversion that trades and queues get.
    AddRow(record, &CTradeReport::AddCancelTradeData, [](const auto& entry, int position) {
        return CancelItem{position, 0, static_cast<int32_t>(entry.orderTime),
                          static_cast<int32_t>(entry.price), static_cast<double>(entry.volume)};
    });
}

void TqDrvShL2::ApplyCancelTotals(const common::CancelTotalRecord& record) {
    AddRow(record, &CTradeReport::AddCancelSumTradeData, [](const auto& entry, int position) {
        return CancelSumItem{position, static_cast<double>(entry.volume)};
    });
}

}  // namespace transcoder
