// Where a number stands, as far as that changes its width or its unit. A painter that a format says nothing
// about takes it as kPlain.
#pragma once

#include "platform/screen/picture.h"

namespace terminal {

enum class NumberFormat {
    kPlain,
    // The Level-2 panels: prices, a trade's and signed volumes and times are narrower.
    kCompact,
    // The volumes of the Level-2 panels' order book: narrower, and given in lots.
    kCompactBook,
    // The columns of the quote panel. An index's total volume has 7 cells; on the right, where the order book
    // is, a trade's volume is given in lots.
    kPanelLeft,
    kPanelRight,
    // An index's total volume has 9 cells and a unit.
    kIndexPanel,
    // In the quote lists, 7 cells for an index's total volume and for the amount of the others.
    kListVolume,
    kListAmount,
    // A price's change has 6 cells.
    kTradeList,
    // Amounts have 8 cells, those of the mainland's indexes excepted.
    kBottomLine,
    // From here on the margin left of a chart, whose total volumes are past ones and never marked.
    kMargin,
    // Amounts are given in thousands and have 8 cells; on the scale those of the mainland's indexes only.
    kChartCursor,
    kChartScale,
    // Amounts have 7 cells.
    kTrendCursor,
};

constexpr bool IsCompact(NumberFormat format) {
    return format == NumberFormat::kCompact || format == NumberFormat::kCompactBook;
}
constexpr bool IsInMargin(NumberFormat format) { return format >= NumberFormat::kMargin; }

// The format of a place in the screens' layouts, for those that draw from a table of columns. No place tells
// kCompact.
NumberFormat NumberFormatAt(platform::Point at);

}  // namespace terminal
