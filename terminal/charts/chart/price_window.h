// The uppermost area of a chart: the bars, their averages, and what is laid over them.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

// Of all that is shown, in the price unit. Equal ones come with some room.
ValueRange PriceRangeOf(const ChartScene& scene);
ValueScale PriceScaleOf(const ChartLayout& layout, const ValueRange& prices);

void DrawPriceWindow(const ChartScene& scene, const ValueScale& prices);

}  // namespace terminal
