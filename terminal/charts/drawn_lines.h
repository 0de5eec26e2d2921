// The lines and levels that a user draws over a chart, in pixels of the area that they lie in.
#pragma once

#include <utility>
#include <vector>

#include "platform/screen/picture.h"

namespace terminal {

enum class DrawnKind { kLine, kParallel, kPercentLevels, kGoldenLevels };

struct DrawnObject {
    bool HasLevels() const { return kind == DrawnKind::kPercentLevels || kind == DrawnKind::kGoldenLevels; }

    DrawnKind kind = DrawnKind::kLine;
    platform::Point first;
    // Of a parallel it only gives the direction, and may lie outside.
    platform::Point second;
    bool operator==(const DrawnObject&) const = default;
};

// Through the point, in the direction from the last object's first point to its second; horizontal without
// one.
DrawnObject ParallelTo(const std::vector<DrawnObject>& objects, platform::Point at);

// Where the line through both points meets the borders of the area, which holds the first. Through equal
// points it is horizontal.
std::pair<platform::Point, platform::Point> EndsOf(const DrawnObject& line, const platform::Rect& area);
// The rows of an object that has levels.
std::vector<int> LevelsOf(const DrawnObject& object);
// Where the letter stands that tells which object it is, 8 x 8 pixels.
platform::Point LetterPlace(const DrawnObject& object, const platform::Rect& area);

// A point that the user moves stays off the border.
platform::Point MovedInside(platform::Point at, platform::Point by, const platform::Rect& area);
platform::Point MiddleOf(const platform::Rect& area);

}  // namespace terminal
