// The Level-1 driver of Shenzhen.
#include "Korvel/Base/RealTime/driver_kind.h"

namespace relay {

using common::QuoteItem;
using common::StockSnapshotL1Record;

namespace {

constexpr PushItems kQuotes =
    MakeItems({{QuoteItem::kMarketStatus, kMarketStatusItem},
               {QuoteItem::kIndex, kIndexItem},
               {QuoteItem::kStock, QuoteItemOf<StockSnapshotL1Record>(Traffic::kStock)},
               {QuoteItem::kStockStatus, kStockStatusItem},
               {QuoteItem::kRepoWeight, kRepoItem}});

constexpr PushKind kPushes[] = {
    {common::kStatusPush, &kStatusPushItems}, {common::kQuotePush, &kQuotes}, {common::kRepoPush, &kQuotes}};

std::optional<StockView> FindStock(const CDataCenter& center, std::string_view code) {
    const auto stock = center.TableOf<StockSnapshotL1Record>().GetByCode(code);
    if (!stock) return std::nullopt;
    return StockView{stock->day,
                     stock->tradeCount,
                     stock->limitUp,
                     stock->limitDown,
                     {std::begin(stock->bids), std::end(stock->bids)},
                     {std::begin(stock->asks), std::end(stock->asks)},
                     stock->refValue};
}

// From version 6.01, build 22 on.
bool TakesRepos(uint32_t platformVersion) { return platformVersion >= 0x02590016; }

}  // namespace

constinit const DriverKind kDriverKind = {
    .market = common::kShenzhenL1Market,
    .kind = 0x2012,
    .name = "korvelin",
    .marketName = "深圳L1",
    .recorder = "murdolog",
    .makeTables = []() -> std::unique_ptr<driverdata::CommonTables> {
        return std::make_unique<driverdata::MarketTables<StockSnapshotL1Record>>();
    },
    .stocks = StockTable<StockSnapshotL1Record>(),
    .pushes = kPushes,
    .droppedPushes = {},
    .closePushes = {common::kQuotePush, common::kQuotePush, QuoteItem::kRepoWeight},
    .quietMinutes = 3,
    .takesRepos = TakesRepos,
    .findStock = FindStock,
};

}  // namespace relay
