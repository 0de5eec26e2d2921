// Prices of feeds, which count them in 1/unit yuan.
#pragma once

#include <cstdint>

namespace transcoder {

// In thousandths of a yuan, without a fraction; a price in smaller units stays as it is. A unit of 0 or less
// counts as 100.
int32_t ScalePriceToMilli(int32_t price, int32_t unit);

}  // namespace transcoder
