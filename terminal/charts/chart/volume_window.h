// The middle area of a chart: volume, amount or open interest of each bar.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

void DrawVolumeWindow(const ChartScene& scene);

}  // namespace terminal
