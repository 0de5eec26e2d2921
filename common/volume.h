// The 32-bit form of every volume and amount in the data tree and on the wires: up to 2^31 to the unit, above
// that divided by 100, with the top bit set.
#pragma once

#include <cstdint>

namespace common {

constexpr uint32_t kInHundreds = 0x80000000;

// What cannot be packed becomes the nearest packable quantity: below 0 and no number 0, too large 0xFFFFFFFF.
uint32_t PackVolume(double quantity);
double UnpackVolume(uint32_t packed);

// A quantity or a price without its fraction, for fields that hold it as it is: below 0 and no number 0, too
// large 0xFFFFFFFF.
uint32_t WholeUnits(double quantity);
// A quantity for a signed field: too large 0x7FFFFFFF.
int32_t WholeSigned(double quantity);

}  // namespace common
