// Which of its bars a chart shows, and how.
#pragma once

#include <optional>

#include "terminal/core/base/stock_ref.h"

namespace terminal {

enum class ChartType { kCandles, kCloses, kPriceBars, kDistribution };

struct ChartView {
    static constexpr int kWidestPitch = 8;

    ChartType type = ChartType::kCandles;
    std::optional<StockRef> overlay{};
    bool hasGrid = true;
    bool hasAverages = true;
    // Before the overlay.
    bool hadAverages = true;
    // Of the eight price averages four are told: from this one on.
    int firstAverage = 0;
    // From one bar to the next, in pixels.
    int pitch = 4;
    // So many bars lie to the right of the screen; below 0 so many more have room there.
    int scroll = 0;
};

// Where the bars stand that are shown. Some room may be left behind the last.
struct ShownBars {
    int Count() const { return end - first; }
    int Last() const { return end - 1; }

    // A body begins at X and ends at Right; lines go through the middles.
    int X(int bar) const { return left + 1 + (bar - first) * pitch; }
    int Right(int bar) const { return X(bar) + kBodySteps[pitch]; }
    int Middle(int bar) const { return X(bar) + kHalfSteps[pitch]; }

    int first = 0;
    int end = 0;
    // Behind the last place on the screen.
    int roomEnd = 0;
    int left = 0;
    int pitch = 1;

private:
    static constexpr int kBodySteps[] = {0, 0, 0, 1, 2, 2, 3, 4, 4};
    static constexpr int kHalfSteps[] = {0, 0, 0, 1, 1, 1, 2, 2, 2};
};

}  // namespace terminal
