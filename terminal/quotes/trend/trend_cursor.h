// The cursor of a trend picture.
#pragma once

#include "terminal/quotes/trend/trend_scale.h"

namespace terminal {

constexpr int kCursorBoxRight = 65;
// Its left side is the frame of the screen. Charts have such a box too.
void DrawCursorFrame(Painter& paint, int top, int bottom);

// The values of the point in a box at the left edge of the screen, over the scale's labels, and the line
// through the picture. Both go with the next frame.
void DrawCursorBox(Painter& paint, const TrendScale& scale, int point);

}  // namespace terminal
