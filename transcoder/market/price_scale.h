// Prices of feeds that count in another unit than the market's records.
#pragma once

#include <algorithm>
#include <cstdint>

namespace transcoder {

constexpr int32_t kMilliUnit = 1000;

// To thousandths, unless the unit is finer: such prices stay. Without a unit they are in hundredths.
constexpr int64_t ScalePriceToMilli(int64_t price, int32_t unit) {
    if (unit <= 0) unit = 100;
    return price * std::max(unit, kMilliUnit) / unit;
}

}  // namespace transcoder
