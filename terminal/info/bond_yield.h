// A bond's yield to maturity. Days are counted as by DateToDayCount.
#pragma once

#include <optional>

#include "terminal/core/tables/side_files.h"

namespace terminal {

// Of a year; 1 is all. The price is the full one, in thousandths, and the date YYYYMMDD. Nothing when none
// can be given.
std::optional<double> BondYieldToMaturity(int32_t fullPrice, int32_t date, const BondInfo& bond);

}  // namespace terminal
