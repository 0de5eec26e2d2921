#include "transcoder/market/day/market_day.h"

#include <new>

#include "transcoder/base/log.h"
#include "transcoder/market/source/markets.h"

namespace transcoder {

MarketDay::MarketDay(int market, int capacity)
    : extras(capacity),
      prevCloses(capacity),
      trends(capacity),
      lacksTicks(capacity),
      volumes(market == kHongKong ? 0 : capacity),
      brokerQueues(market == kHongKong ? capacity : 0),
      hkStatics(market == kHongKong ? capacity : 0),
      snapshots_(capacity),
      nowRecords_(capacity),
      members_(capacity) {
    layout.market = market;
}

std::shared_ptr<MarketDay> MarketDay::Make(int market, int capacity) {
    try {
        if (capacity <= kMaximumStocks) return std::make_shared<MarketDay>(market, capacity);
    } catch (const std::bad_alloc&) {
    }
    WriteLogFormat(kLogError, "重新申请[%d]大小REALDATA空间失败,市场代码[%d]", capacity, market);
    return nullptr;
}

void MarketDay::Store(int position, const L2SnapshotRecord& stock) {
    MakeNowRecord(stock, nowRecords_[position]);
    StoreSnapshot(position, stock);
}

void MarketDay::StoreSnapshot(int position, const L2SnapshotRecord& stock) {
    members_[position] = MemberFigures::Of(stock);
    const std::scoped_lock hold(lock_);
    snapshots_[position] = stock;
}

void MarketDay::CatchUp() {
    for (int i = 0; i < layout.Count(); ++i) MakeNowRecord(snapshots_[i], nowRecords_[i]);
}

bool MarketDay::MakeDayTrends(int trendCount) {
    if (trendCount == trendCount_) return true;
    try {
        ZeroedVector<common::TrendRecord> table(static_cast<size_t>(Capacity()) * (trendCount + 1));
        const std::scoped_lock hold(lock_);
        dayTrends_.swap(table);
        trendCount_ = trendCount;
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

void MarketDay::StoreTrend(int position, int trend, const common::TrendRecord& record) {
    if (trend >= trendCount_) return;
    const std::scoped_lock hold(lock_);
    dayTrends_[static_cast<size_t>(position) * trendCount_ + trend] = record;
}

bool MarketDay::CopySnapshot(int position, L2SnapshotRecord& stock) const {
    if (position < 0 || position >= layout.Count()) return false;
    const std::scoped_lock hold(lock_);
    stock = snapshots_[position];
    return true;
}

bool MarketDay::CopyTrend(int position, int trend, common::TrendRecord& record) const {
    if (position < 0 || position >= layout.Count()) return false;
    const std::scoped_lock hold(lock_);
    if (trend < 0 || trend >= trendCount_) return false;
    record = dayTrends_[static_cast<size_t>(position) * trendCount_ + trend];
    return true;
}

int MarketDay::FindStock(std::string_view code) const { return codes.Find(TrimTrailingSpaces(code)); }

}  // namespace transcoder
