// Where the values of one of a chart's areas lie.
#pragma once

#include <algorithm>

#include "terminal/core/base/numbers.h"

namespace terminal {

struct ValueRange {
    void Extend(double value) {
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
    }

    double lowest = HUGE_VAL;
    double highest = -HUGE_VAL;
};

class ValueScale {
public:
    // Both values lie on those rows of the picture. Equal ones get some room.
    ValueScale(int bottom, double atBottom, int top, double atTop)
        : bottom_(bottom),
          top_(top),
          atBottom_(atBottom),
          size_(atTop == atBottom ? kLeastSize : atTop - atBottom) {}

    // What lies outside is drawn on the border.
    int Y(double value) const {
        const double share = std::clamp((value - atBottom_) * (bottom_ - top_) / size_, 0.0, 1.0 * Height());
        return bottom_ - Truncated(share);
    }
    // So many pixels above the bottom row.
    double ValueAt(int pixels) const { return atBottom_ + pixels * size_ / Height(); }
    bool Shows(double value) const {
        return (value - atBottom_) / size_ >= 0 && (value - atBottom_) / size_ <= 1;
    }

private:
    static constexpr double kLeastSize = 1000;

    int Height() const { return bottom_ - top_; }

    int bottom_;
    int top_;
    double atBottom_;
    // Below 0 when the values grow downwards.
    double size_;
};

}  // namespace terminal
