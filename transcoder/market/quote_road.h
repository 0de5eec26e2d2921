// Applies the quotes of a market's sources: merges each into what the market knows, derives trade and limits,
// and brings what changed to the files, the LAN broadcast and the terminals.
#pragma once

#include "transcoder/market/quote_merge.h"

namespace transcoder {

class QuoteRoad {
public:
    QuoteRoad(MarketContext& context, RealtimeWriter& writer)
        : merge(context, writer), context_(context), writer_(writer) {}

    QuoteMerge merge;

    enum class Push { kUnlessLevel2, kAlways };
    // False when the market lacks the security or the record never held a quote. A Level-2 source pushes its
    // securities itself, so that only a quote of another source asks for it here.
    bool UpdateQuote(const QuoteRecord& quote, Push push);
    // For the last quotes before the close, of which only the trade counts: the first brings it all the way,
    // the second only to the snapshot. False as for UpdateQuote.
    bool UpdateLevel2(const QuoteRecord& quote);
    bool MergeLevel2(const QuoteRecord& quote);
    // At the end of a minute: a source may have told an index before its members. Nothing else of it changes.
    void UpdateIndexMembers();

private:
    bool IsIn(int market) const { return context_.market == market; }
    // Whether what is stored was of another day.
    bool IsDaysFirst(const QuoteRecord& quote, const L2SnapshotRecord& stored) const;
    void TakeTrade(const L2SnapshotRecord& stored, L2SnapshotRecord& stock) const;
    // Its volume, and the side that it was on.
    void CountTrade(const L2SnapshotRecord& stored, L2SnapshotRecord& stock) const;

    void UpdateLimits(const L2SnapshotRecord& stock);
    void Store(const L2SnapshotRecord& stored, const L2SnapshotRecord& stock, bool mustWrite);
    void Write(int position);

    MarketContext& context_;
    RealtimeWriter& writer_;
};

}  // namespace transcoder
