#include "transcoder/market/clear_stock.h"

#include <algorithm>

#include "transcoder/market/day/quote_broadcast.h"
#include "transcoder/market/source/merge_steps.h"

namespace transcoder {

namespace {

constexpr int kClearedNow = 16;

L2SnapshotRecord WithoutQuotes(const L2SnapshotRecord& stock) {
    L2SnapshotRecord kept{};
    kept.baseCategory = stock.baseCategory;
    kept.marketIndex = stock.marketIndex;
    kept.category = stock.category;
    kept.position = stock.position;
    std::ranges::copy(stock.code, kept.code);
    std::ranges::copy(stock.name, kept.name);
    kept.priceUnit = stock.priceUnit;
    kept.unitSize = stock.unitSize;

    kept.blockTicks = stock.blockTicks;
    kept.blockOffset = stock.blockOffset;
    kept.nextBlockOffset = stock.nextBlockOffset;

    kept.newsFlag = stock.newsFlag;
    // With Shanghai's collateral mark.
    std::ranges::copy(stock.status, kept.status);
    kept.avgVolume5 = stock.avgVolume5;
    kept.totalShares = stock.totalShares;
    kept.floatShares = stock.floatShares;
    kept.listingDate = stock.listingDate;
    if (IsSettledDaily(stock)) {
        kept.prevClose = stock.prevClose;
        kept.limitUp = stock.limitUp;
        kept.limitDown = stock.limitDown;
    }
    return kept;
}

}  // namespace

bool ClearStock(MarketContext& context, RealtimeWriter& writer, int position) {
    if (!context.files.IsOpen(RealtimeFile::kNow)) return false;
    MarketDay& day = *context.day;
    if (position < 0 || position >= day.layout.Count()) return false;
    writer.tickFile.ClearTicks(position);
    writer.trendFiles.ClearTrends(position);
    day.Store(position, WithoutQuotes(day.Snapshot(position)));
    writer.nowFiles.WriteNow(position, kClearedNow);
    BroadcastQuote(context, position);
    return true;
}

}  // namespace transcoder
