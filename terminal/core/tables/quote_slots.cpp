#include "terminal/core/tables/quote_slots.h"

namespace terminal {
namespace {

using common::kInHundreds;

void UnpackSide(const common::NowBestLevel& best, const common::NowLevel (&others)[4],
                std::array<Level, 5>& levels) {
    levels[0] = {static_cast<int32_t>(best.price), best.volume};
    for (size_t i = 0; i < std::size(others); ++i)
        levels[i + 1] = {static_cast<int32_t>(others[i].price), others[i].volume};
}

}  // namespace

void UnpackPrices(Quote& quote) {
    const common::NowRecord& record = quote.record;
    quote.prevClose = static_cast<int32_t>(record.prevClose);
    quote.open = static_cast<int32_t>(record.open);
    quote.high = static_cast<int32_t>(record.high);
    quote.low = static_cast<int32_t>(record.low);
    quote.last = static_cast<int32_t>(record.last);
    quote.volume = record.volume;
    quote.amount = record.amount;
}

void UnpackQuoteRecord(QuoteSlot& slot) {
    UnpackPrices(slot);
    const common::NowStockFigures& figures = slot.record.stock;
    UnpackSide(figures.bestBid, figures.bids, slot.bids);
    UnpackSide(figures.bestAsk, figures.asks, slot.asks);
}

uint32_t ScaledVolumeDiff(uint32_t newer, uint32_t older) {
    if (newer <= kInHundreds) return newer < kInHundreds && newer > older ? newer - older : 0;
    const uint32_t newerHundreds = newer - kInHundreds;
    const uint32_t olderHundreds = older >= kInHundreds ? older - kInHundreds : older / 100;
    if (newerHundreds <= olderHundreds) return 0;
    const uint32_t hundreds = newerHundreds - olderHundreds;
    return hundreds >= kInHundreds / 100 ? hundreds | kInHundreds : hundreds * 100;
}

}  // namespace terminal
