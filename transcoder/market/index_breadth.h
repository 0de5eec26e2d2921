// The statistics of an index over its members: rising and falling ones, order-book totals, strengths and the
// advance-decline line.
#pragma once

#include <utility>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

class IndexBreadth {
public:
    explicit IndexBreadth(MarketContext& context) : context_(context) {}

    // Fills the figures of the index's record. Without members they are 0. A custom index of Hong Kong also
    // takes its volume and amount from its own securities.
    void ComputeIndexBreadth(int position, L2SnapshotRecord& index);

private:
    int AdvanceDeclineLine(int storedLine, int netRising);

    MarketContext& context_;
    // The line moves by one net figure for each trend minute: date and trend position last seen, and the line
    // without that minute. Updates that are computed but not stored leave no trace in it.
    std::pair<int, int> lineMinute_;
    int lineBefore_ = 0;
};

}  // namespace transcoder
