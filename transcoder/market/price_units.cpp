#include "transcoder/market/price_units.h"

#include <algorithm>

namespace transcoder {

int32_t ScalePriceToMilli(int32_t price, int32_t unit) {
    constexpr int64_t kThousandths = 1000;
    const int64_t from = unit > 0 ? unit : 100;
    const int64_t scaled = price * std::max(from, kThousandths) / from;
    return static_cast<int32_t>(std::clamp<int64_t>(scaled, INT32_MIN, INT32_MAX));
}

}  // namespace transcoder
