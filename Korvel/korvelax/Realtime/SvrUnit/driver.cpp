// The Level-2 driver of Shenzhen. The host alone keeps trades, orders and order queues.
#include "Korvel/Base/RealTime/driver_kind.h"
#include "common/wire/relay_protocol.h"

namespace relay {

using common::QuoteItem;
using common::ShenzhenL2Item;
using common::StockSnapshotL2Record;

namespace {

size_t MeasureQueue(common::Bytes rest) {
    common::ByteReader reader(rest);
    const auto queue = reader.Read<common::OrderQueueRecord>();
    return reader.Ok() ? sizeof(queue) + queue.volumeCount * sizeof(int64_t) : 0;
}

constexpr PushItems kQuotes =
    MakeItems({{ShenzhenL2Item::kMarketStatus, kMarketStatusItem},
               {ShenzhenL2Item::kIndex, kIndexItem},
               {ShenzhenL2Item::kStock, kStockItem<StockSnapshotL2Record>},
               {ShenzhenL2Item::kTrade, PassedItem(sizeof(common::TickTradeRecord))},
               {ShenzhenL2Item::kOrder, PassedItem(sizeof(common::TickOrderRecord))},
               {ShenzhenL2Item::kOrderQueue, {.measure = MeasureQueue}},
               {ShenzhenL2Item::kStockStatus, kStockStatusItem},
               {ShenzhenL2Item::kUnused, PassedItem(common::kUnusedQuoteItemSize)}});
constexpr PushItems kRepos = MakeItems({{QuoteItem::kRepoWeightL2, kRepoItem}});

constexpr PushKind kPushes[] = {{common::kStatusPush, &kStatusPushItems},
                                {common::kShenzhenL2Push, &kQuotes},
                                {common::kRepoPush, &kRepos}};
constexpr uint8_t kUnreadablePushes[] = {65, 66};

}  // namespace

constinit const DriverKind kDriverKind = {
    .market = common::kShenzhenL2Market,
    .kind = common::kLevel2RelayDriver,
    .name = "korvelax",
    .marketName = "深圳L2",
    .recorder = "murdolax",
    .makeTables = MakeTables<StockSnapshotL2Record>,
    .stocks = StockTable<StockSnapshotL2Record>(),
    .pushes = kPushes,
    .droppedPushes = kUnreadablePushes,
    .closePushes = {common::kShenzhenL2Push, common::kRepoPush, QuoteItem::kRepoWeightL2},
    .quietMinutes = 0,
    .takesRepos = [](uint32_t) { return true; },
    .findStock = FindStock<StockSnapshotL2Record>,
};

}  // namespace relay
