// How the screens make whole numbers of reals. No number and an infinite one give 0, so a quotient needs no
// test of its divisor.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

namespace terminal {

// Toward zero; of what is too large the low 32 bits.
inline int32_t Truncated(double value) {
    if (!(std::abs(value) < 0x1p63)) return 0;
    return static_cast<int32_t>(static_cast<int64_t>(value));
}

// Halves go away from zero.
inline int32_t Rounded(double value) { return Truncated(std::round(value)); }

// To so many decimals; halves go away from zero too. Some, such as 1.005, lie just below themselves as reals.
inline double RoundedTo(double value, int decimals) {
    constexpr double kBeyondErrors = 1 + 4 * std::numeric_limits<double>::epsilon();
    const double unit = std::pow(10, decimals);
    return std::round(value * unit * kBeyondErrors) / unit;
}

}  // namespace terminal
