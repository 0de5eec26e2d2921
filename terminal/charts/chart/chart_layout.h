// Where the parts of a chart stand: prices, volumes below them, and an indicator at the bottom.
#pragma once

#include "terminal/quotes/trend/trend_layout.h"

namespace terminal {

struct ChartLayout {
    using Rows = TrendLayout::Rows;

    // Only the full chart has an indicator, a title and the values of the cursor's bar.
    constexpr bool IsFull() const { return indicatorRows.count > 0; }
    // All that a price is drawn in: the highest one shown lies on its top row, the lowest one on its bottom
    // row.
    constexpr platform::Rect PriceArea() const {
        return {frame.left, priceBottom - priceRows.Span(), frame.right, priceBottom - 1};
    }

    // Around all three areas. The scales stand to its left, the dates below it.
    platform::Rect frame;
    int priceBottom = 0;
    Rows priceRows;
    int volumeBottom = 0;
    Rows volumeRows;
    Rows indicatorRows = {};
};

constexpr ChartLayout kFullChart{{68, 19, 452, 432}, 240, {70, 3}, 311, {20, 3}, {22, 5}};
// The first of four; the others stand 319 to its right and 220 below.
constexpr ChartLayout kSmallChart{{68, 19, 317, 210}, 148, {41, 3}, 211, {18, 3}};

}  // namespace terminal
