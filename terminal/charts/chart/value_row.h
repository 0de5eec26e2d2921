// The line at the top of an area that names its curves and tells their values at one bar.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/draw/painter.h"

namespace terminal {

struct ToldValue {
    std::string name;
    Ink ink;
    std::optional<double> value = {};
};

// Side by side up to that x. Where they need more, all give up decimals, and then the longest get a unit.
void DrawValueRow(Painter& paint, Point at, int right, const std::vector<ToldValue>& values, int decimals);

}  // namespace terminal
