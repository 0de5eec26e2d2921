// The statistics of an index over its members: rising and falling ones, order-book totals, strengths and the
// advance-decline line.
#pragma once

#include "transcoder/market/market_context.h"

namespace transcoder {

class IndexBreadth {
public:
    explicit IndexBreadth(const MarketContext& context) : context_(context) {}

    // Fills the figures of the index's record. Without members they are 0.
    void ComputeIndexBreadth(int position, L2SnapshotRecord& index);

private:
    const MarketContext& context_;
    // The line moves by one net figure for each trend minute: the minute last seen and what it added so far.
    int lineTrendIndex_ = -1;
    int lineContribution_ = 0;
};

}  // namespace transcoder
