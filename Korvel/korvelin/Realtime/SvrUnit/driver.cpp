// The Level-1 driver of Shenzhen.
#include "Korvel/Base/RealTime/driver_kind.h"
#include "common/wire/relay_protocol.h"

namespace relay {

using common::QuoteItem;
using common::StockSnapshotL1Record;

namespace {

constexpr PushItems kQuotes = MakeItems({{QuoteItem::kMarketStatus, kMarketStatusItem},
                                         {QuoteItem::kIndex, kIndexItem},
                                         {QuoteItem::kStock, kStockItem<StockSnapshotL1Record>},
                                         {QuoteItem::kStockStatus, kStockStatusItem},
                                         {QuoteItem::kRepoWeight, kRepoItem}});

constexpr PushKind kPushes[] = {
    {common::kStatusPush, &kStatusPushItems}, {common::kQuotePush, &kQuotes}, {common::kRepoPush, &kQuotes}};

// From version 6.01, build 22 on.
bool TakesRepos(uint32_t platformVersion) { return platformVersion >= 0x02590016; }

}  // namespace

constinit const DriverKind kDriverKind = {
    .market = common::kShenzhenL1Market,
    .kind = common::kLevel1RelayDriver,
    .name = "korvelin",
    .marketName = "深圳L1",
    .recorder = "murdolog",
    .makeTables = MakeTables<StockSnapshotL1Record>,
    .stocks = StockTable<StockSnapshotL1Record>(),
    .pushes = kPushes,
    .droppedPushes = {},
    .closePushes = {common::kQuotePush, common::kQuotePush, QuoteItem::kRepoWeight},
    .quietMinutes = 3,
    .takesRepos = TakesRepos,
    .findStock = FindStock<StockSnapshotL1Record>,
};

}  // namespace relay
