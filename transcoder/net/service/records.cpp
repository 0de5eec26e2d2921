#include "transcoder/net/service/records.h"

namespace transcoder {

namespace {

using common::PackVolume;

// The code's field is as wide as the quote's.
template <class Item>
Item ItemOf(const QuoteRecord& quote) {
    Item item{};
    common::SetText(item.code, quote.Code());
    return item;
}

common::OrderRankingItem MakeItem(const Level2Source&, const QuoteRecord& quote, const RankingItem& ranked) {
    auto item = ItemOf<common::OrderRankingItem>(quote);
    item.first = PackVolume(ranked.figures[0]);
    item.second = PackVolume(ranked.figures[1]);
    item.third = static_cast<float>(ranked.figures[2]);
    return item;
}

common::CancelRankingItem MakeItem(const Level2Source& source, const QuoteRecord& quote,
                                   const CancelItem& cancel) {
    auto item = ItemOf<common::CancelRankingItem>(quote);
    item.seconds = static_cast<uint16_t>(TimeToSecondsFrom8(cancel.orderTime));
    item.price = source.ScalePrice(cancel.price, cancel.key);
    item.volume = PackVolume(cancel.volume);
    return item;
}

common::CumulativeCancelItem MakeItem(const Level2Source&, const QuoteRecord& quote,
                                      const CancelSumItem& sum) {
    auto item = ItemOf<common::CumulativeCancelItem>(quote);
    item.volume = PackVolume(sum.volume);
    return item;
}

template <class Made, class Item>
common::RankingBlocks<Made> MakeBothBlocks(const Level2Source& source, const ReportRow<Item>& row,
                                           std::optional<MissingItem>* missing) {
    common::RankingBlocks<Made> blocks{};
    for (const Side side : {Side::kSell, Side::kBuy}) {
        common::RankingBlock<Made>& block = side == Side::kSell ? blocks.sell : blocks.buy;
        block.seconds = row.time;
        for (int i = 0; i < row.sides[side].count; ++i) {
            const Item& item = row.sides[side].items[i];
            QuoteRecord quote;
            if (source.Quotes().GetStockByIndex(item.key, quote))
                block.items[i] = MakeItem(source, quote, item);
            else if (missing && !*missing)
                *missing = MissingItem{side, item.key};
        }
    }
    return blocks;
}

}  // namespace

common::Level2QuoteBlock MakeQuoteBlock(const L2SnapshotRecord& stock, const CategoryTable& kinds,
                                        int levels) {
    common::Level2QuoteBlock block{};
    block.high = static_cast<int32_t>(stock.high);
    block.low = static_cast<int32_t>(stock.low);
    block.last = static_cast<int32_t>(stock.last);
    block.volume = PackVolume(stock.volume);
    block.amount = static_cast<float>(stock.amount);
    block.averageBid = static_cast<int32_t>(stock.avgBidPrice);
    block.totalBid = PackVolume(stock.totalBidVolume);
    block.averageAsk = static_cast<int32_t>(stock.avgAskPrice);
    block.totalAsk = PackVolume(stock.totalAskVolume);
    block.tradeCount = static_cast<int32_t>(stock.tradeCount);
    block.outerVolume = PackVolume(stock.buyVolume);
    block.valuation = stock.refValue;
    if (stock.category == 0) return block;

    for (int i = 0; i < levels; ++i) {
        const PriceLevel bid = stock.bids[i];
        const PriceLevel ask = stock.asks[i];
        block.levels[i] = {static_cast<int32_t>(bid.price), PackVolume(bid.volume),
                           static_cast<int32_t>(ask.price), PackVolume(ask.volume)};
    }
    if (block.totalBid == 0 && block.totalAsk == 0) {
        double bids = 0;
        double asks = 0;
        for (const common::ServiceLevel& level : block.levels) {
            bids += common::UnpackVolume(level.bidVolume);
            asks += common::UnpackVolume(level.askVolume);
        }
        const int lot = kinds.TradingUnit(stock.category);
        block.totalBid = PackVolume(bids * lot);
        block.totalAsk = PackVolume(asks * lot);
    }
    return block;
}

common::Level2QuoteRecord MakeQuoteRecord(const L2SnapshotRecord& stock, const CategoryTable& kinds,
                                          int levels) {
    common::Level2QuoteRecord record{};
    common::SetText(record.security.code, stock.Code());
    record.quote = MakeQuoteBlock(stock, kinds, levels);
    return record;
}

common::OrderQueueSide MakeQueueSide(const QueueSide& queue) {
    common::OrderQueueSide side{};
    side.price = queue.price;
    side.orders = common::WholeUnits(queue.orders);
    for (size_t i = 0; i < common::kQueueVolumes; ++i) side.volumes[i] = common::WholeUnits(queue.volumes[i]);
    return side;
}

common::Level2QueueRecord MakeQueueRecord(std::string_view code, const OrderQueues& queues) {
    common::Level2QueueRecord record{};
    common::SetText(record.security.code, code);
    record.bid = MakeQueueSide(queues.buy);
    record.ask = MakeQueueSide(queues.sell);
    return record;
}

common::RankingBlocks<common::OrderRankingItem> MakeBlocks(const Level2Source& source,
                                                           const ReportRow<RankingItem>& row,
                                                           std::optional<MissingItem>* missing) {
    return MakeBothBlocks<common::OrderRankingItem>(source, row, missing);
}
common::RankingBlocks<common::CancelRankingItem> MakeBlocks(const Level2Source& source,
                                                            const ReportRow<CancelItem>& row,
                                                            std::optional<MissingItem>* missing) {
    return MakeBothBlocks<common::CancelRankingItem>(source, row, missing);
}
common::RankingBlocks<common::CumulativeCancelItem> MakeBlocks(const Level2Source& source,
                                                               const ReportRow<CancelSumItem>& row,
                                                               std::optional<MissingItem>* missing) {
    return MakeBothBlocks<common::CumulativeCancelItem>(source, row, missing);
}

}  // namespace transcoder
