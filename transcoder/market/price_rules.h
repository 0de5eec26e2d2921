// The daily price limits of Shanghai securities whose source gives none, and the state of the last price.
#pragma once

#include <cstdint>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Both 0 when no limit applies.
struct PriceLimits {
    uint32_t up = 0;
    uint32_t down = 0;
};
PriceLimits GetPriceLimits(const MarketContext& context, int position, uint32_t base);

// The merged record's last price against the best prices and the last price that the market holds so far.
PriceState ClassifyPriceState(const MarketDay& day, int position, const L2SnapshotRecord& merged);

}  // namespace transcoder
