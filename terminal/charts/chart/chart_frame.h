// What stands around the areas of a chart: its lines, titles and dates.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

// With the margins, whose scales or cursor panel are drawn anew.
void ClearChart(Painter& paint, const ChartLayout& layout);
void DrawChartFrame(const ChartScene& scene);
void DrawNoBars(Painter& paint, const ChartLayout& layout, StockRef stock, BarPeriod period);

}  // namespace terminal
