// The uppermost area of a chart: the bars, their averages, and what is laid over them.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

// The range of all prices shown, in the price unit. Equal prices come with some room.
ValueRange PriceRangeOf(const ChartScene& scene);
ValueScale PriceScaleOf(const ChartLayout& layout, const ValueRange& prices);

void DrawPriceWindow(const ChartScene& scene, const ValueScale& prices);

}  // namespace terminal
