#include "transcoder/drivers/shenzhen_level2.h"

#include "common/volume.h"
#include "transcoder/base/log.h"
#include "transcoder/drivers/shared_tables.h"
#include "transcoder/sources/shenzhen_files.h"

namespace transcoder {
namespace {

using common::ShenzhenL2Item;

constexpr int kUnusedItemSize = 22;

size_t MeasureQueue(common::Bytes rest) {
    common::ByteReader reader(rest);
    reader.Take(reader.Read<common::OrderQueueRecord>().volumeCount * sizeof(int64_t));
    return reader.Ok() ? reader.Position() : 0;
}

void ApplyQueue(DriverAdapter& adapter, common::Bytes item) {
    static_cast<TqDrvSzL2&>(adapter).SetOrderQueueItem(item);
}

constexpr ItemTable kItems =
    MakeItems({{ShenzhenL2Item::kMarketStatus, kMarketStatusItem},
               {ShenzhenL2Item::kIndex, kRecordItem<common::IndexRecord>},
               {ShenzhenL2Item::kStock, kLevel2Stocks.item},
               {ShenzhenL2Item::kTrade, ItemFor<&TqDrvSzL2::AddTradeTick>::kKind},
               {ShenzhenL2Item::kOrder, ItemFor<&TqDrvSzL2::AddOrderItem>::kKind},
               {ShenzhenL2Item::kOrderQueue, {.apply = ApplyQueue, .measure = MeasureQueue}},
               {ShenzhenL2Item::kStockStatus, kRecordItem<common::StockStatusRecord>},
               {ShenzhenL2Item::kUnused, SkippedItem(kUnusedItemSize)}});
constexpr ItemTable kRepoItems =
    MakeItems({{common::QuoteItem::kRepoWeightL2, kRecordItem<common::RepoWeightRecord>}});

constexpr PushKind kPushes[] = {{common::kShenzhenL2Push, &kItems}, {common::kRepoPush, &kRepoItems}};

const AdapterKind kSzL2{.market = kShenzhen,
                        .name = "深圳Level2",
                        .section = "SZL2",
                        .library = "",
                        .queueKey = "L2MAXAPPLYQUEUESIZE",
                        .queueKilobytes = 1024,
                        .threadName = "SzLevel2",
                        .logName = "szl2",
                        .sourceCode = 7,
                        .overflowCode = 0xB1000003,
                        .driverMarket = common::kShenzhenL2Market,
                        .circuitBreakers = 0,
                        .interestRate = 10,
                        .indexes = kRecordItem<common::IndexRecord>,
                        .stocks = kLevel2Stocks,
                        .sideTables = SideTablesOf(kShenzhen),
                        .pushes = kPushes};

uint8_t SideOf(char side) {
    if (side == 'B' || side == 'b') return Level2OrderRecord::kBuy;
    return side == 'S' || side == 's' ? Level2OrderRecord::kSell : Level2OrderRecord::kOther;
}

}  // namespace

TqDrvSzL2::TqDrvSzL2(MarketHost& host, Level2Pushes& pushes)
    : Level2Adapter(host, pushes, kSzL2, FunctionsOf<TqDrvSzL2>::Get(),
                    host.settings.SzTickMode ? TickSource::kTrades : TickSource::kSnapshots) {}

void TqDrvSzL2::AddSideFiles() {
    // Else the market's base source reads them.
    if (host_.settings.DrvMode(kShenzhen) != 0) return;
    AddOpenFunds(host_.settings, sideFiles_, filedSecurities_);
    if (!AddBtohShares(host_.settings, sideFiles_, filedSecurities_))
        WriteLog(kLogWarning, "[深圳库]B转H股行情库文件未配置,不扫描B转H股行情文件");
}

void TqDrvSzL2::AddTradeTick(const common::TickTradeRecord& record) {
    if (record.kind != common::TickTradeRecord::kCancelled) AddTrade(record);
}

void TqDrvSzL2::AddOrderItem(const common::TickOrderRecord& record) {
    QuoteRecord quote;
    Level2Slot* const slot = Find(record, quote);
    if (!slot) return;
    Level2OrderRecord order{};
    order.seconds = static_cast<uint16_t>(TimeToSecondsFrom8(record.time));
    order.price = static_cast<int32_t>(PriceInMilli(record.price, quote));
    order.volume = common::PackVolume(static_cast<double>(record.volume));
    order.side = SideOf(record.side);
    slot->orders.AddOrder(order);
}

void TqDrvSzL2::SetOrderQueueItem(common::Bytes item) {
    common::ByteReader reader(item);
    const auto record = reader.Read<common::OrderQueueRecord>();
    QuoteRecord quote;
    if (Level2Slot* const slot = Find(record, quote))
        SetQueue(slot->queue, record.side == 0 ? Side::kBuy : Side::kSell, PriceInMilli(record.price, quote),
                 record.orderCount, reader.Take(reader.Left()));
}

}  // namespace transcoder
