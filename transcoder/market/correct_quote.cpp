#include "transcoder/market/correct_quote.h"

namespace transcoder {

bool CorrectQuote(MarketContext& context, RealtimeWriter& writer, int position,
                  const QuoteCorrection& correction) {
    L2SnapshotRecord stock;
    if (!context.files.IsOpen(RealtimeFile::kNow) || !context.day->CopySnapshot(position, stock))
        return false;
    correction(stock);
    // A tick without a price would pull the minute's low down to 0.
    stock.newTrade = stock.last != 0;
    context.day->Store(position, stock);
    writer.trendFiles.UpdateTrend(position);
    writer.WriteQuote(position);
    return true;
}

}  // namespace transcoder
