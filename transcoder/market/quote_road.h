// Applies the quotes of a market's sources: merges each into what the market knows, derives trade and limits,
// and brings what changed to the files, the LAN broadcast and the terminals.
#pragma once

#include "transcoder/market/alerts/short_alerts.h"
#include "transcoder/market/index_breadth.h"
#include "transcoder/market/realtime_writer.h"
#include "transcoder/market/shenzhen_indexes.h"

namespace transcoder {

class QuoteRoad {
public:
    QuoteRoad(MarketContext& context, RealtimeWriter& writer)
        : shenzhenIndexes(context),
          shortAlerts(context),
          context_(context),
          writer_(writer),
          breadth_(context) {}

    ShenzhenIndexes shenzhenIndexes;
    ShortAlerts shortAlerts;

    enum class Push { kUnlessLevel2, kAlways };
    // False when the market lacks the security or the record never held a quote. A Level-2 source pushes its
    // securities itself, so that only a quote of another source asks for it here.
    bool UpdateQuote(const QuoteRecord& quote, Push push);
    // For the last quotes before the close, of which only the trade counts: the first brings it all the way,
    // the second only to the snapshot. False as for UpdateQuote.
    bool UpdateLevel2(const QuoteRecord& quote);
    bool MergeLevel2(const QuoteRecord& quote);

private:
    bool IsIn(int market) const { return context_.market == market; }
    // The quote, or its copy in the other record, with the prices in the unit of the security.
    const QuoteRecord& InOwnUnit(const QuoteRecord& quote, const L2SnapshotRecord& stock,
                                 QuoteRecord& rescaled) const;
    int UnitOf(const L2SnapshotRecord& stock) const;

    // Each brings a part of the quote into the working copy of the security's record.
    void Merge(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void TakeStatus(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void MergeStockQuote(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void MergeAtClose(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void MergeLevel2Stock(const QuoteRecord& quote, L2SnapshotRecord& stock) const;
    void MergeIndexQuote(const QuoteRecord& quote, L2SnapshotRecord& index);
    void UpdatePrevClose(const QuoteRecord& quote, L2SnapshotRecord& stock);
    void TakeWarrantPremium(L2SnapshotRecord& stock) const;
    void TakeUnitValue(const QuoteRecord& quote, L2SnapshotRecord& stock) const;
    void TakeTrade(const L2SnapshotRecord& stored, L2SnapshotRecord& stock) const;

    void UpdateLimits(const L2SnapshotRecord& stock);
    void Store(const L2SnapshotRecord& stored, const L2SnapshotRecord& stock);
    void Write(int position);

    MarketContext& context_;
    RealtimeWriter& writer_;
    IndexBreadth breadth_;
};

}  // namespace transcoder
