// What lies under the lines of a trend picture.
#pragma once

#include "terminal/quotes/trend/trend_scale.h"

namespace terminal {

// Clears the picture and the places of its labels, and draws its outline, grid and labels. The right margin
// below the percent labels isn't touched.
void DrawTrendFrame(Painter& paint, const TrendScale& scale);

}  // namespace terminal
