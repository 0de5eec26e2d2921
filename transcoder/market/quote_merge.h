// Merges a source's quote into a working copy of its security's record, with what only the market knows:
// units, categories, warrants, the members of an index. Used by the quote road, on the market's thread.
#pragma once

#include "transcoder/market/alerts/short_alerts.h"
#include "transcoder/market/files/realtime_writer.h"
#include "transcoder/market/index_breadth.h"
#include "transcoder/market/shenzhen_indexes.h"

namespace transcoder {

class QuoteMerge {
public:
    QuoteMerge(MarketContext& context, RealtimeWriter& writer)
        : shenzhenIndexes(context),
          shortAlerts(context),
          context_(context),
          writer_(writer),
          breadth_(context) {}

    ShenzhenIndexes shenzhenIndexes;
    ShortAlerts shortAlerts;

    // Stores and tells a new status at once, whatever becomes of the quote. False when it isn't new.
    bool TakeStatus(const QuoteRecord& quote, const L2SnapshotRecord& stock);
    void Merge(const QuoteRecord& quote, L2SnapshotRecord& stock);
    // For the last quotes before the close: without status, book and alerts.
    void MergeAtClose(const QuoteRecord& quote, L2SnapshotRecord& stock);
    // An index's figures of its members alone.
    void CountMembers(L2SnapshotRecord& index) { breadth_.ComputeIndexBreadth(index.position, index); }

private:
    bool IsIn(int market) const { return context_.market == market; }
    // The quote, or its copy in the other record, with the prices in the unit of the security.
    const QuoteRecord& InOwnUnit(const QuoteRecord& quote, const L2SnapshotRecord& stock,
                                 QuoteRecord& rescaled) const;
    int UnitOf(const L2SnapshotRecord& stock) const;

    void MergeStockQuote(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void MergeLevel2Stock(const QuoteRecord& quote, L2SnapshotRecord& stock) const;
    void MergeIndexQuote(const QuoteRecord& quote, L2SnapshotRecord& index);
    void UpdatePrevClose(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void TakeWarrantPremium(L2SnapshotRecord& stock) const;
    void TakeUnitValue(const QuoteRecord& quote, L2SnapshotRecord& stock) const;

    MarketContext& context_;
    RealtimeWriter& writer_;
    IndexBreadth breadth_;
};

}  // namespace transcoder
