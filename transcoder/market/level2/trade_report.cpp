#include "transcoder/market/level2/trade_report.h"

#include <algorithm>
#include <new>
#include <type_traits>

#include "common/datatree/markets.h"
#include "common/volume.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

bool IsRow(int row) { return row >= 0 && row < kReportRows; }

common::CancelDetailItem DetailOf(Side side, const CancelItem& item) {
    return {side == Side::kBuy, static_cast<uint16_t>(TimeToSecondsFrom8(item.orderTime)), item.rowTime,
            item.price, common::WholeUnits(item.volume)};
}

}  // namespace

template <class Item>
std::optional<ReportRow<Item>> ReportTable<Item>::GetRow(int row) const {
    if (!IsRow(row)) return {};
    const std::scoped_lock hold(lock_);
    return ReportRow<Item>{row, rows_[row].time, rows_[row].sides};
}

template <class Item>
BothSides<int> ReportTable<Item>::CountItems(int key) const {
    const std::scoped_lock hold(lock_);
    const auto found = lists_.find(key);
    if (found == lists_.end()) return {};
    return {static_cast<int>(found->second.buy.size()), static_cast<int>(found->second.sell.size())};
}

template <class Item>
std::optional<ReportRow<Item>> ReportTable<Item>::Add(int row, Side side, std::span<const Item> items,
                                                      const char* operation) {
    if (!IsRow(row)) return {};
    const auto time = static_cast<uint16_t>(TimeToSecondsFrom8(platform::WallTime().Time6()));
    typename ReportRow<Item>::Items taken{};
    for (Item item : items.first(std::min(items.size(), taken.items.size()))) {
        if constexpr (std::is_same_v<Item, CancelItem>) item.rowTime = time;
        taken.items[taken.count++] = item;
        if (!List(side, item)) WriteLogFormat(kLogError, "CTradeReport::%s new pData error", operation);
    }
    const std::scoped_lock hold(lock_);
    rows_[row].number = row;
    rows_[row].time = time;
    rows_[row].sides[side] = taken;
    return rows_[row];
}

template <class Item>
bool ReportTable<Item>::List(Side side, const Item& item) {
    try {
        const std::scoped_lock hold(lock_);
        std::vector<Item>& list = lists_[item.key][side];
        if constexpr (!std::is_same_v<Item, CancelItem>) list.clear();
        list.push_back(item);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

template <class Item>
void ReportTable<Item>::TakeFrom(const ReportTable& old, std::span<const int> places) {
    const auto placeOf = [&](int key) {
        return key >= 0 && key < std::ssize(places) ? places[key] : kNoPlace;
    };
    rows_ = old.rows_;
    for (ReportRow<Item>& row : rows_)
        for (const Side side : {Side::kBuy, Side::kSell})
            for (Item& item : std::span(row.sides[side].items).first(row.sides[side].count))
                item.key = placeOf(item.key);
    for (const auto& [key, list] : old.lists_)
        if (const int place = placeOf(key); place != kNoPlace) lists_[place] = list;
}

template class ReportTable<RankingItem>;
template class ReportTable<CancelItem>;
template class ReportTable<CancelSumItem>;

CTradeReport::CTradeReport(const CTradeReport& old, std::span<const int> places)
    : CTradeReport(old.pushes_, old.market_) {
    rankings_.TakeFrom(old.rankings_, places);
    cancels_.TakeFrom(old.cancels_, places);
    cancelSums_.TakeFrom(old.cancelSums_, places);
}

void CTradeReport::AddTradeData(int row, Side side, std::span<const RankingItem> items) {
    const auto changed = rankings_.Add(row, side, items, "AddTradeData");
    if (changed && market_ == common::kShanghai) pushes_.PushOrderRanking(*changed);
}

void CTradeReport::AddCancelTradeData(int row, Side side, std::span<const CancelItem> items) {
    const auto changed = cancels_.Add(row, side, items, "AddCancelTradeData");
    if (changed && market_ == common::kShanghai) pushes_.PushCancels(*changed);
}

void CTradeReport::AddCancelSumTradeData(int row, Side side, std::span<const CancelSumItem> items) {
    const auto changed = cancelSums_.Add(row, side, items, "AddCancelSumTradeData");
    if (changed && market_ == common::kShanghai) pushes_.PushCumulativeCancels(*changed);
}

int CTradeReport::GetCancels(const CancelCount& counted, std::span<common::CancelDetailItem> items,
                             int skip) const {
    const std::scoped_lock hold(cancels_.lock_);
    const auto found = cancels_.lists_.find(counted.key);
    if (skip < 0 || found == cancels_.lists_.end()) return 0;
    int count = 0;
    for (const Side side : {Side::kBuy, Side::kSell}) {
        const std::vector<CancelItem>& list = found->second[side];
        const int listed = counted.sides[side];
        for (int i = skip; i < listed && count < std::ssize(items); ++i)
            items[count++] = DetailOf(side, list[i]);
        skip = std::max(skip - listed, 0);
    }
    return count;
}

}  // namespace transcoder
