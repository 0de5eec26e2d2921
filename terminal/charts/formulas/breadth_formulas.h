// Formulas that follow the whole market: how many of an index's members rise and fall, and how a stock does
// beside its index.
#pragma once

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

// Of an index. Slots: the total of rising less falling members, its average.
std::optional<IndicatorResult> ComputeAdl(const Bars& bars, int averageLength);

// Of an index. Slots: C&A, its average, twice the difference of the two, the oscillator that C&A adds up.
std::optional<IndicatorResult> ComputeCa(const Bars& bars, int averageLength);

// Of a stock; days that only one of the two series has change nothing. Slots: RAD, its average.
std::optional<IndicatorResult> ComputeRad(const Bars& bars, const Bars& indexBars, int averageLength);

}  // namespace terminal
