// The lowest area of a full chart: the indicator that the user chose, with its scale and its values.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

// An indicator may need the bars of the market's main index besides the security's own.
bool NeedsMainIndex(StockRef stock, int indicator);

// An indicator that can't be had says so in its place.
void DrawIndicatorWindow(const ChartScene& scene, const Bars& mainIndex);

}  // namespace terminal
