// The securities of a market on one trading day, and all that is kept for each of them. A full initialisation
// makes a new one, a reload keeps it; so a reader that got it can go on with it.
//
// The market's thread alone writes, and reads without a lock. Other threads copy single records, look codes
// up and learn from the layout how the securities are numbered, which is settled before the day is published.
// All else is for the market's thread.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include "common/datatree/realtime_layout.h"
#include "common/datatree/trend_file.h"
#include "transcoder/base/code_search.h"
#include "transcoder/market/day/custom_indexes.h"
#include "transcoder/market/day/member_figures.h"
#include "transcoder/market/day/now_record.h"
#include "transcoder/market/day/zeroed_vector.h"
#include "transcoder/market/source/hong_kong_source.h"
#include "transcoder/market/source/snapshot_record.h"
#include "transcoder/market/source/warrant_table.h"

namespace transcoder {

// Positions are 16-bit numbers in files and records.
constexpr int kMaximumStocks = 65535;

// A fund and the index that gives it a value, by their positions.
struct LinkedStock {
    int fund;
    int index;
};

// Bars lie in memory as in their file.
inline size_t BarAt(int64_t offset) { return static_cast<size_t>(offset) / sizeof(common::MinuteBar); }

class MarketDay {
public:
    // Room for so many securities; all records are zero. May throw std::bad_alloc.
    MarketDay(int market, int capacity);
    // A day with this room; null, which is logged, when there is no memory or the room is more than a market
    // may have.
    static std::shared_ptr<MarketDay> Make(int market, int capacity);

    int Capacity() const { return static_cast<int>(snapshots_.size()); }

    // The trading date, YYYYMMDD; 0 until its information file was made or read.
    int date = 0;
    // Also a list of the day's securities that has no files yet, or none here.
    bool IsOf(int day) const { return layout.Count() > 0 && (date == 0 || date == day); }
    common::RealtimeLayout layout;
    CCodeQuickSearch codes;

    // For the market's thread. A security's record in "ruknow" and the broadcast is made from its snapshot.
    const L2SnapshotRecord& Snapshot(int position) const { return snapshots_[position]; }
    const common::NowRecord& Now(int position) const { return nowRecords_[position]; }
    const MemberFigures& Member(int position) const { return members_[position]; }
    const std::vector<common::NowRecord>& AllNow() const { return nowRecords_; }
    void Store(int position, const L2SnapshotRecord& stock);
    // Single fields that no index is computed from. The change gets the snapshot.
    template <class Change>
    void ChangeShown(int position, Change change) {
        ChangeSnapshot(position, change);
        MakeNowRecord(snapshots_[position], nowRecords_[position]);
    }
    // The snapshot alone: what the record lacks, or shall tell only with the next CatchUp.
    void StoreSnapshot(int position, const L2SnapshotRecord& stock);
    template <class Change>
    void ChangeSnapshot(int position, Change change) {
        const std::scoped_lock hold(lock_);
        change(snapshots_[position]);
    }
    // Makes all records anew.
    void CatchUp();

    // Room for the trend records of the day, so many for each position. What is there already stays. False
    // when there is no memory; nothing is stored then.
    bool MakeDayTrends(int trendCount);
    void StoreTrend(int position, int trend, const common::TrendRecord& record);

    // For all threads. False outside the market.
    bool CopySnapshot(int position, L2SnapshotRecord& stock) const;
    // False outside the market, and before the trend files are made.
    bool CopyTrend(int position, int trend, common::TrendRecord& record) const;
    // Position of a code, of which blanks at the end don't count; negative when the market lacks it.
    int FindStock(std::string_view code) const;

    // By position: "ruknowex", the previous closes that the day lines test, the records of the current
    // minute.
    std::vector<common::NowExtra> extras;
    std::vector<uint32_t> prevCloses;
    std::vector<common::TrendRecord> trends;
    // Whether the tick file lacks trades for which it had no room.
    std::vector<bool> lacksTicks;
    // Shanghai and Shenzhen.
    std::vector<common::VolumeRecord> volumes;
    // Hong Kong, by stock position.
    std::vector<common::BrokerQueues> brokerQueues;
    // Hong Kong, by position: what "ruknowe2" has.
    std::vector<std::array<uint8_t, sizeof(HkStaticData::data)>> hkStatics;

    // The minute bars of the day, in the order of their files. Empty until the trend files were made.
    ZeroedVector<common::MinuteBar> indexBars;
    ZeroedVector<common::MinuteBar> stockBars;

    WarrantTable warrants;
    // Hong Kong.
    CCustomIndexTable customIndexes;
    // Sorted by fund.
    std::vector<LinkedStock> linkedStocks;

private:
    mutable std::mutex lock_;
    ZeroedVector<L2SnapshotRecord> snapshots_;
    std::vector<common::NowRecord> nowRecords_;
    std::vector<MemberFigures> members_;
    int trendCount_ = 0;
    // The record of a position and a trend position lies at position x trendCount_ + trend position.
    ZeroedVector<common::TrendRecord> dayTrends_;
};

}  // namespace transcoder
