#include "terminal/charts/drawn_lines.h"

#include <algorithm>

namespace terminal {

using platform::Point;
using platform::Rect;

DrawnObject ParallelTo(const std::vector<DrawnObject>& objects, Point at) {
    const DrawnObject base = objects.empty() ? DrawnObject() : objects.back();
    return {
        DrawnKind::kParallel, at, {at.x + base.second.x - base.first.x, at.y + base.second.y - base.first.y}};
}

std::pair<Point, Point> EndsOf(const DrawnObject& line, const Rect& area) {
    const Point at = line.first;
    const int run = line.second.x - at.x;
    const int rise = line.second.y - at.y;
    if (rise == 0) return {{area.left, at.y}, {area.right, at.y}};
    if (run == 0) return {{at.x, area.top}, {at.x, area.bottom}};
    const auto endTowards = [&](int x) -> Point {
        const int y = at.y + rise * (x - at.x) / run;
        const int border = std::clamp(y, area.top, area.bottom);
        return {border == y ? x : at.x + run * (border - at.y) / rise, border};
    };
    return {endTowards(area.left), endTowards(area.right)};
}

std::vector<int> LevelsOf(const DrawnObject& object) {
    const int from = object.first.y;
    const int height = object.second.y - from;
    std::vector<int> levels;
    const auto addParts = [&](int first, int last, int parts) {
        for (int part = first; part <= last; ++part) levels.push_back(from + part * height / parts);
    };
    if (object.kind == DrawnKind::kPercentLevels) {
        addParts(0, 8, 8);
        addParts(1, 2, 3);
    } else {
        addParts(0, 2, 2);
        for (const int thousandths : {382, 618}) levels.push_back(from + height * thousandths / 1000);
    }
    return levels;
}

Point LetterPlace(const DrawnObject& object, const Rect& area) {
    constexpr int kLeft = 4;
    constexpr int kUp = 9;
    const auto [first, second] = std::pair(object.first, object.second);
    if (object.HasLevels()) return {(area.left + second.x) / 2 - kLeft, second.y - kUp};
    if (object.kind == DrawnKind::kParallel) return {first.x - kLeft, first.y - kUp};
    return {(first.x + second.x) / 2 - kLeft, (first.y + second.y) / 2 - kUp};
}

Point MovedInside(Point at, Point by, const Rect& area) {
    return {std::clamp(at.x + by.x, area.left + 1, area.right - 1),
            std::clamp(at.y + by.y, area.top + 1, area.bottom - 1)};
}

Point MiddleOf(const Rect& area) { return {(area.left + area.right) / 2, (area.top + area.bottom) / 2}; }

}  // namespace terminal
