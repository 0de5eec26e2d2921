#include "common/volume.h"

#include <algorithm>

namespace common {

namespace {

constexpr double kLargestUnits = 2147483647.0;

}  // namespace

uint32_t PackVolume(double quantity) {
    if (!(quantity > 0)) return 0;
    if (quantity + 0.5 <= kLargestUnits) return static_cast<uint32_t>(quantity + 0.5);
    const double hundreds = quantity / 100 + 0.5;
    if (hundreds > kLargestUnits) return 0xFFFFFFFF;
    return kInHundreds | static_cast<uint32_t>(hundreds);
}

double UnpackVolume(uint32_t packed) {
    return packed & kInHundreds ? (packed & ~kInHundreds) * 100.0 : static_cast<double>(packed);
}

uint32_t WholeUnits(double quantity) {
    if (!(quantity > 0)) return 0;
    return static_cast<uint32_t>(std::min(quantity, double{UINT32_MAX}));
}

int32_t WholeSigned(double quantity) {
    return static_cast<int32_t>(WholeUnits(std::min(quantity, kLargestUnits)));
}

}  // namespace common
