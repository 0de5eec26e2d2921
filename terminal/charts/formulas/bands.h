// Levels and bands that the closes move between.
#pragma once

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

// The pressure above the price and the support below it, of the bars before: slots 0 and 1 the weak ones, 2
// and 3 the medium, 4 and 5 the strong.
std::optional<IndicatorResult> ComputeMike(const Bars& bars, int length);

// The average close, and the bounds above and below it.
std::optional<IndicatorResult> ComputeBoll(const Bars& bars, int length);

// Where the close lies between the lower bound (0) and the upper one (100 %) of 20 bars, and the average of
// that. Then the band: the average close, its upper and its lower bound.
IndicatorResult ComputeBb(const Bars& bars, int averageLength);

// The average close, then the top, the middle and the bottom of a tower for each bar. Above its middle a
// tower stands for a rise, below it for a fall.
IndicatorResult ComputeTow(const Bars& bars, int averageLength);

}  // namespace terminal
