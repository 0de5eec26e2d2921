// How much was traded at which price.
#pragma once

#include <span>

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

struct PriceDistribution {
    int64_t highest = 0;
    int64_t lowest = 0;
    // Of equal steps from the lowest price to the highest. Nothing while these are the same.
    std::vector<double> volumes;
    double largestVolume = 0;
};

// SSL, in 22 steps: each bar counts at its weighted price.
PriceDistribution ComputeSsl(std::span<const BarRecord> bars);

// The profile behind the bars of a chart, in 105 steps over the prices and averages of those that it shows.
// Each traded bar counts evenly from its low to its high, as far as the chart shows these prices.
PriceDistribution ComputePriceVolumeProfile(std::span<const BarRecord> shown,
                                            std::span<const BarRecord> traded);

// The line that is drawn over SSL.
IndicatorResult ComputeWeightedPrices(const Bars& bars);

}  // namespace terminal
