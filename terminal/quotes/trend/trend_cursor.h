// The cursor of a trend picture.
#pragma once

#include "terminal/quotes/trend/trend_scale.h"

namespace terminal {

constexpr int kCursorBoxRight = 65;

// The values of the point in a box at the left edge of the screen, over the scale's labels, and the line
// through the picture. Both go with the next frame.
void DrawCursorBox(Painter& paint, const TrendScale& scale, int point);

}  // namespace terminal
