#include "transcoder/market/member_figures.h"

namespace transcoder {

namespace {

// The levels that the statistics count.
constexpr int kBestLevels = 5;

}  // namespace

MemberFigures MemberFigures::Of(const L2SnapshotRecord& stock) {
    MemberFigures figures;
    if (stock.category == 0 || stock.prevClose == 0) return figures;
    const double prevClose = stock.prevClose;
    const double last = stock.last;
    figures.isCounted = true;
    figures.change = (last - prevClose) * 100 / prevClose;
    figures.volume = stock.volume;
    figures.amount = stock.amount;
    for (int i = 0; i < kBestLevels; ++i) {
        figures.bidVolume += stock.bids[i].volume;
        figures.askVolume += stock.asks[i].volume;
    }
    figures.totalBidVolume = stock.totalBidVolume;
    figures.totalAskVolume = stock.totalAskVolume;
    figures.state = static_cast<PriceState>(stock.priceState);
    if (last > prevClose)
        figures.direction = 1;
    else if (last > 0 && last < prevClose)
        figures.direction = -1;
    return figures;
}

}  // namespace transcoder
