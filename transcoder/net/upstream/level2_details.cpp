#include "transcoder/net/upstream/level2_details.h"

#include <algorithm>

#include "common/wire/upstream_records.h"
#include "transcoder/market/source/price_units.h"
#include "transcoder/sources/file_numbers.h"

namespace transcoder {
namespace {

// Adds the ticks of a message, which tell their security only when it changes.
class TickAdder {
public:
    TickAdder(const common::UpstreamTickHead& head, const UpstreamTables& tables)
        : head_(head), tables_(tables) {}

    void Add(const common::UpstreamFirstTick& tick) {
        const bool isStock = tables_.quotes.Copy(tick.security, quote_) && quote_.category != 0;
        slot_ = isStock ? tables_.level2->Slot(tick.security) : nullptr;
        price_ = static_cast<int32_t>(tick.price);
        Add(tick.timeOffset, tick.volume);
    }
    void Add(const common::UpstreamNextTick& tick) {
        price_ += tick.priceChange;
        Add(tick.timeOffset, tick.volume);
    }

private:
    void Add(uint32_t timeOffset, double volume) {
        if (!slot_) return;
        const auto price = static_cast<uint32_t>(std::clamp<int64_t>(price_, 0, INT32_MAX));
        slot_->ticks.AddTick({static_cast<int32_t>(head_.time + timeOffset), 0,
                              static_cast<int32_t>(PriceInMilli(price, quote_)), QuantityOf(volume)});
    }

    const common::UpstreamTickHead head_;
    const UpstreamTables& tables_;
    // The security that a tick last named, and the price of the latest tick in the feed's unit.
    QuoteRecord quote_{};
    Level2Slot* slot_ = nullptr;
    int64_t price_ = 0;
};

bool IsNothing(const common::UpstreamTradeRank& item) {
    return item.security == 0 && item.first == 0 && item.second == 0 && item.third == 0;
}
bool IsNothing(const common::UpstreamCancelRank& item) {
    return item.security == 0 && item.price == 0 && item.volume == 0;
}
bool IsNothing(const common::UpstreamCancelSum& item) { return item.security == 0 && item.volume == 0; }

RankingItem ItemOf(const common::UpstreamTradeRank& item) {
    return {item.security, {QuantityOf(item.first), QuantityOf(item.second), QuantityOf(item.third)}};
}
CancelItem ItemOf(const common::UpstreamCancelRank& item) {
    return {item.security, 0, static_cast<int32_t>(item.time), std::max(static_cast<int32_t>(item.price), 0),
            QuantityOf(item.volume)};
}
CancelSumItem ItemOf(const common::UpstreamCancelSum& item) {
    return {item.security, QuantityOf(item.volume)};
}

// The rows of one statistic.
template <class Record, class Item>
void TakeRankings(common::Bytes data, CTradeReport& report,
                  void (CTradeReport::*add)(int, Side, std::span<const Item>)) {
    common::FieldReader block(data);
    for (common::UpstreamRanking<Record> ranking{}; block.Read(ranking);) {
        std::array<Item, kRowLength> items;
        size_t count = std::size(ranking.items);
        while (count > 0 && IsNothing(ranking.items[count - 1])) --count;
        std::transform(ranking.items, ranking.items + count, items.begin(),
                       [](const Record& item) { return ItemOf(item); });
        (report.*add)(ranking.row, ranking.side != 0 ? Side::kBuy : Side::kSell,
                      std::span(items).first(count));
    }
}

}  // namespace

void TakeTicks(const UpstreamTables& tables, common::Bytes data) {
    common::FieldReader block(data);
    common::UpstreamTickHead head{};
    if (!block.Read(head)) return;
    TickAdder adder(head, tables);
    for (common::UpstreamTickFlag flag{}; block.Read(flag);) {
        common::UpstreamFirstTick first{};
        common::UpstreamNextTick next{};
        if (flag.isOfSameSecurity && block.Read(next))
            adder.Add(next);
        else if (!flag.isOfSameSecurity && block.Read(first))
            adder.Add(first);
    }
}

void TakeOrderQueues(const UpstreamTables& tables, common::Bytes data) {
    common::FieldReader block(data);
    QuoteRecord quote;
    for (common::UpstreamOrderQueue queue{};
         block.Read(queue) && tables.quotes.Copy(queue.security, quote);) {
        std::array<double, common::kMostUpstreamOrders> volumes{};
        const int count = std::min<int>(queue.orderCount, common::kMostUpstreamOrders);
        common::UpstreamOrderVolume order{};
        for (int i = 0; i < count && block.Read(order); ++i) volumes[i] = QuantityOf(order.volume);
        const int32_t price = std::max(static_cast<int32_t>(queue.price), 0);
        if (Level2Slot* const slot = tables.level2->Slot(queue.security))
            slot->queue.SetQueue(queue.side == 0 ? Side::kBuy : Side::kSell,
                                 static_cast<int32_t>(PriceInMilli(static_cast<uint32_t>(price), quote)),
                                 queue.orderCount, volumes);
    }
}

void TakeTradeRankings(const UpstreamTables& tables, common::Bytes data) {
    TakeRankings<common::UpstreamTradeRank>(data, tables.level2->Report(), &CTradeReport::AddTradeData);
}

void TakeCancelRankings(const UpstreamTables& tables, common::Bytes data) {
    TakeRankings<common::UpstreamCancelRank>(data, tables.level2->Report(),
                                             &CTradeReport::AddCancelTradeData);
}

void TakeCancelSums(const UpstreamTables& tables, common::Bytes data) {
    TakeRankings<common::UpstreamCancelSum>(data, tables.level2->Report(),
                                            &CTradeReport::AddCancelSumTradeData);
}

}  // namespace transcoder
