#include "transcoder/drivers/level1_adapters.h"

#include "transcoder/drivers/shared_tables.h"
#include "transcoder/sources/shenzhen_files.h"

namespace transcoder {
namespace {

using common::QuoteItem;

constexpr StockTable kStocks{.dataKind = common::kStockL1Data,
                             .item = ItemFor<&DriverAdapter::ApplyStock>::kKind,
                             .take = TakeBytes<common::StockSnapshotL1Record>};

constexpr ItemTable kShanghaiQuotes =
    MakeItems({{QuoteItem::kMarketStatus, kMarketStatusItem},
               {QuoteItem::kIndex, kRecordItem<common::IndexRecord>},
               {QuoteItem::kStock, kStocks.item},
               {QuoteItem::kHltValues, kHltValuesItem},
               {QuoteItem::kUnused, SkippedItem(common::kUnusedQuoteItemSize)}});

// After the close the driver puts its repos into the quote pushes.
constexpr ItemTable kShenzhenQuotes =
    MakeItems({{QuoteItem::kMarketStatus, kMarketStatusItem},
               {QuoteItem::kIndex, kRecordItem<common::IndexRecord>},
               {QuoteItem::kStock, kStocks.item},
               {QuoteItem::kStockStatus, kRecordItem<common::StockStatusRecord>},
               {QuoteItem::kRepoWeight, kRecordItem<common::RepoWeightRecord>}});

constexpr PushKind kShanghaiPushes[] = {{common::kQuotePush, &kShanghaiQuotes},
                                        {common::kStatusPush, &kShanghaiStatusItems}};
constexpr PushKind kShenzhenPushes[] = {{common::kQuotePush, &kShenzhenQuotes},
                                        {common::kRepoPush, &kShenzhenQuotes}};

const AdapterKind kShL1{.market = kShanghai,
                        .name = "上海Level1",
                        .section = "ShL1",
                        .library = "./korvelsh.dll",
                        .queueKey = "L1MAXAPPLYQUEUESIZE",
                        .queueKilobytes = 512,
                        .threadName = "ShTqLevel1",
                        .logName = "shl1",
                        .sourceCode = 8,
                        .overflowCode = 0xB1000004,
                        .driverMarket = common::kShanghaiL1Market,
                        .circuitBreakers = common::kCircuitBreakerL1Data,
                        .interestRate = 1,
                        .indexes = kRecordItem<common::IndexRecord>,
                        .stocks = kStocks,
                        .sideTables = SideTablesOf(kShanghai),
                        .pushes = kShanghaiPushes};
const AdapterKind kSzL1{.market = kShenzhen,
                        .name = "深圳Level1",
                        .section = "SZL1",
                        .library = "./korvelin.dll",
                        .queueKey = "L1MAXAPPLYQUEUESIZE",
                        .queueKilobytes = 512,
                        .threadName = "SzTqLevel1",
                        .logName = "szl1",
                        .sourceCode = 5,
                        .overflowCode = 0xB1000002,
                        .driverMarket = common::kShenzhenL1Market,
                        .circuitBreakers = 0,
                        .interestRate = 1,
                        .indexes = kRecordItem<common::IndexRecord>,
                        .stocks = kStocks,
                        .sideTables = SideTablesOf(kShenzhen),
                        .pushes = kShenzhenPushes};

}  // namespace

TqDrvShL1::TqDrvShL1(MarketHost& host) : DriverAdapter(host, kShL1, FunctionsOf<TqDrvShL1>::Get()) {}
TqDrvSzL1::TqDrvSzL1(MarketHost& host) : DriverAdapter(host, kSzL1, FunctionsOf<TqDrvSzL1>::Get()) {}

void TqDrvSzL1::AddSideFiles() {
    // Else the market's base source reads them.
    if (host_.settings.DrvMode(kShenzhen) == 0) AddOpenFunds(host_.settings, sideFiles_, filedSecurities_);
}

}  // namespace transcoder
