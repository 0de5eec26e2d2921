#include "transcoder/market/source/price_units.h"

#include <algorithm>

namespace transcoder {
namespace {

int32_t Clamp(int64_t price) {
    return static_cast<int32_t>(std::clamp<int64_t>(price, INT32_MIN, INT32_MAX));
}

}  // namespace

int32_t PriceInOwnUnit(int32_t price, const QuoteRecord& quote) {
    if (quote.driverUnit <= 0) return price;
    return Clamp(int64_t{price} * quote.priceUnit / quote.driverUnit);
}

}  // namespace transcoder
