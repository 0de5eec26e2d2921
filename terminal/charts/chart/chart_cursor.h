// What a chart tells about the bar under its cursor, at the left edge of the screen.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

void DrawCursorPanel(const ChartScene& scene);
// Through the bar, and where the user wants it also through its close.
void DrawCrosshair(const ChartScene& scene, const ValueScale& prices, int bar);

}  // namespace terminal
