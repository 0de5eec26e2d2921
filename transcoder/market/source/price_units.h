// Prices of feeds, which count them in 1/unit yuan.
#pragma once

#include <algorithm>

#include "transcoder/market/source/quote_record.h"

namespace transcoder {

constexpr int32_t kMilliUnit = 1000;

// From the feed's unit of the quote to the quote's own. Without the former it stays.
int32_t PriceInOwnUnit(int32_t price, const QuoteRecord& quote);
// By the feed's unit of the quote. Indexes and the details of trades always have thousandths, and stocks the
// quote's own unit.
inline uint32_t PriceInMilli(uint32_t price, const QuoteRecord& quote) {
    const uint32_t unit = quote.driverUnit > 0 ? quote.driverUnit : kMilliUnit;
    return static_cast<uint32_t>(std::min<uint64_t>(uint64_t{price} * kMilliUnit / unit, INT32_MAX));
}
inline uint32_t PriceOfStock(uint32_t price, const QuoteRecord& quote) {
    return static_cast<uint32_t>(PriceInOwnUnit(static_cast<int32_t>(price), quote));
}

}  // namespace transcoder
