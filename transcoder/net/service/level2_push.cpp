#include "transcoder/net/service/level2_push.h"

#include <string>

#include "common/text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/market_names.h"
#include "transcoder/net/service/log_codes.h"
#include "transcoder/net/service/records.h"

namespace transcoder {

namespace {

using common::ServiceFunction;

constexpr uint16_t kFirstId = 40000;
constexpr uint16_t kLastId = 65000;

// Of Shanghai's additional indexes only so many levels count.
constexpr int kIndexLevels = 3;

#pragma pack(push, 1)
template <class Item>
struct RankingPush {
    uint8_t market;
    uint8_t row;
    common::RankingBlocks<Item> blocks;
};
#pragma pack(pop)

bool IsRepeated(int market, int category) {
    return category == 4 || category == 5 || (market == kShanghai && category == 9);
}

}  // namespace

uint16_t Level2Push::NextId() {
    uint16_t last = lastId_;
    uint16_t next;
    do next = last == kLastId ? kFirstId : last + 1;
    while (!lastId_.compare_exchange_weak(last, next));
    return next;
}

template <class Body>
void Level2Push::Push(int market, ServiceFunction function, const Body& body) {
    const PushFrame<Body> frame(NextId(), function, body);
    port_.Push(market, common::RecordBytes(frame));
}

void Level2Push::PushSnapshot(const L2SnapshotRecord& stock) {
    const int market = stock.marketIndex;
    const CMarketData* const data = market <= kShenzhen ? sources_.host.GetMarket(market) : nullptr;
    if (!data || !port_.HasListeners()) return;
    const std::shared_ptr<const CategoryTable> kinds = data->GetKindTable();
    if (!kinds) return;

    common::Level2QuoteRecord record = MakeQuoteRecord(stock, *kinds);
    record.security.market = stock.marketIndex;
    if (market == kShanghai && stock.category != 0 && stock.category == kinds->additionalIndex) {
        record.quote.totalBid = record.quote.totalAsk = 0;
        for (int i = 0; i < kIndexLevels; ++i) {
            record.quote.totalBid += record.quote.levels[i].bidVolume;
            record.quote.totalAsk += record.quote.levels[i].askVolume;
        }
    }
    Push(market, ServiceFunction::kQuote, record);
}

void Level2Push::PushTrades(int market, std::string_view code, const ContractTick& tick) {
    if (!port_.HasListeners()) return;
    Push(market, ServiceFunction::kTradePush,
         common::TradePush{static_cast<uint8_t>(market),
                           common::ParseInt(code),
                           {tick.sequence,
                            {static_cast<uint16_t>(TimeToSecondsFrom8(tick.time)), tick.price,
                             common::WholeUnits(tick.volume)}}});
}

void Level2Push::PushTickOrders(int market, std::string_view code, const Level2OrderRecord& order) {
    if (!port_.HasListeners()) return;
    Push(market, ServiceFunction::kOrderPush,
         common::OrderPush{static_cast<uint8_t>(market), common::ParseInt(code), order});
}

void Level2Push::PushOrderQueue(int market, std::string_view code, const OrderQueues& queues) {
    RepeatBroadcast(market, code);
    if (!port_.HasListeners()) return;
    common::Level2QueueRecord record = MakeQueueRecord(code, queues);
    record.security.market = static_cast<uint8_t>(market);
    Push(market, ServiceFunction::kOrderQueue, record);
}

// Terminals on an IPX network follow some securities by their quotes alone.
void Level2Push::RepeatBroadcast(int market, std::string_view code) {
    CMarketData* const data = sources_.host.settings.USE_IPX ? sources_.host.GetMarket(market) : nullptr;
    const std::shared_ptr<const MarketDay> day = data ? data->GetDay() : nullptr;
    L2SnapshotRecord stock;
    if (!day || !day->CopySnapshot(day->FindStock(code), stock) || !IsRepeated(market, stock.category))
        return;
    data->Request([data, name = std::string(code)] {
        const std::shared_ptr<const MarketDay> today = data->GetDay();
        const int position = today ? today->FindStock(name) : -1;
        if (position >= 0) data->BroadcastQuote(position);
    });
}

template <class Item>
void Level2Push::PushRow(const ReportRow<Item>& row, ServiceFunction function, const char* what) {
    const Level2Source* const source = sources_.Find(kShanghai);
    if (!source || !port_.HasListeners()) return;
    std::optional<MissingItem> missing;
    const auto blocks = MakeBlocks(*source, row, &missing);
    if (missing) {
        WriteLogLimited(kLogWarning, kMissingCode,
                        common::Format("%s市场推送%s%s发生错误序号[%d],总商品数[%d]", NamesOf(kShanghai).name,
                                       what, missing->side == Side::kSell ? "卖盘" : "买盘", missing->key,
                                       source->Quotes().GetStockCount()));
        return;
    }
    const auto number = static_cast<uint8_t>(row.number);
    Push(kShanghai, function, RankingPush{common::kServiceShanghai, number, blocks});
}

void Level2Push::PushOrderRanking(const ReportRow<RankingItem>& row) {
    PushRow(row, ServiceFunction::kOrderRanking, "委托排名");
}

void Level2Push::PushCancels(const ReportRow<CancelItem>& row) {
    PushRow(row, ServiceFunction::kCancelRanking, "即时撤单");
}

void Level2Push::PushCumulativeCancels(const ReportRow<CancelSumItem>& row) {
    PushRow(row, ServiceFunction::kCancelSums, "累计撤单");
}

}  // namespace transcoder
