// The securities of a market on one trading day, and all that is kept for each of them. A full initialisation
// makes a new one, a reload keeps it; so a reader that got it can go on with it.
//
// The market's thread alone writes, and reads without a lock. Other threads copy single records with
// CopySnapshot and CopyNowRecord; what else they read (layout, series) doesn't change while the market
// trades, or is a single number.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include "common/datatree/now_record.h"
#include "common/datatree/realtime_layout.h"
#include "common/datatree/trend_file.h"
#include "transcoder/base/code_search.h"
#include "transcoder/market/host.h"
#include "transcoder/market/member_figures.h"
#include "transcoder/market/snapshot_record.h"
#include "transcoder/market/warrant_table.h"
#include "transcoder/market/zeroed_vector.h"

namespace transcoder {

// Positions are 16-bit numbers in files and records.
constexpr int kMaximumStocks = 65535;

class MarketDay {
public:
    // Room for so many securities; all records are zero. May throw std::bad_alloc.
    MarketDay(int market, int capacity);
    // The same, but null, which is logged, when there is no memory or the room is more than a market may
    // have.
    static std::shared_ptr<MarketDay> Make(int market, int capacity);

    int Capacity() const { return static_cast<int>(snapshots_.size()); }

    // The trading date, YYYYMMDD; 0 until its information file was made or read.
    int date = 0;
    common::RealtimeLayout layout;
    CCodeQuickSearch codes;

    // For the market's thread.
    const L2SnapshotRecord& Snapshot(int position) const { return snapshots_[position]; }
    const common::NowRecord& Now(int position) const { return nowRecords_[position]; }
    const MemberFigures& Member(int position) const { return members_[position]; }
    const std::vector<common::NowRecord>& AllNow() const { return nowRecords_; }
    void Store(int position, const L2SnapshotRecord& stock);
    void StoreNow(int position, const common::NowRecord& record);
    // Single fields that no index is computed from. The change gets the record.
    template <class Change>
    void ChangeSnapshot(int position, Change change) {
        const std::scoped_lock hold(lock_);
        change(snapshots_[position]);
    }
    template <class Change>
    void ChangeNow(int position, Change change) {
        const std::scoped_lock hold(lock_);
        change(nowRecords_[position]);
    }

    // For other threads. False outside the market.
    bool CopySnapshot(int position, L2SnapshotRecord& stock) const;
    bool CopyNowRecord(int position, common::NowRecord& record) const;

    // Position of a code, of which blanks at the end don't count; negative when the market lacks it.
    int FindStock(std::string_view code) const;

    // By position: "ruknowex", the previous closes that the day lines test, the records of the current
    // minute.
    std::vector<common::NowExtra> extras;
    std::vector<uint32_t> prevCloses;
    std::vector<common::TrendRecord> trends;
    // Shanghai and Shenzhen.
    std::vector<common::VolumeRecord> volumes;
    // Hong Kong, by stock position.
    std::vector<common::BrokerQueues> brokerQueues;

    // The minute bars of the day, in the order of their files, and every trend record of the day: that of a
    // position and a trend position at position x trendCount + trend position. Empty until the trend files
    // were made.
    ZeroedVector<common::MinuteBar> indexBars;
    ZeroedVector<common::MinuteBar> stockBars;
    ZeroedVector<common::TrendRecord> dayTrends;

    WarrantTable warrants;
    // Sorted by fund.
    std::vector<LinkedStock> linkedStocks;

private:
    mutable std::mutex lock_;
    ZeroedVector<L2SnapshotRecord> snapshots_;
    std::vector<common::NowRecord> nowRecords_;
    std::vector<MemberFigures> members_;
};

}  // namespace transcoder
