// The lines and bars of a trend picture, on its frame. None leaves its area.
#pragma once

#include "terminal/quotes/trend/trend_scale.h"

namespace terminal {

// Today's trend of an index by its change in percent, minute by minute of the clock. It doesn't widen the
// scale, so it has gaps where it moved further than the security.
void DrawOverlay(Painter& paint, const TrendScale& scale, const TrendSeries& index);
// With the breadth bars and the leading line, or the average price and the estimated unit value.
void DrawPriceLines(Painter& paint, const TrendScale& scale);
void DrawVolumeBars(Painter& paint, const TrendScale& scale);
// With its title, and the figures of that point in the line above it.
void DrawThirdSeries(Painter& paint, const TrendScale& scale, int toldPoint);

}  // namespace terminal
