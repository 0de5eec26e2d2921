#include "terminal/core/draw/number_format.h"

#include <utility>

namespace terminal {

NumberFormat NumberFormatAt(platform::Point at) {
    using enum NumberFormat;
    constexpr int kBottomLineTop = 443;
    constexpr int kMarginRight = 64;
    constexpr std::pair<int, NumberFormat> kColumns[] = {
        {1, kChartCursor},   {2, kChartScale},   {5, kTrendCursor},  {99, kTradeList},
        {240, kListVolume},  {419, kTradeList},  {464, kListAmount}, {489, kPanelLeft},
        {497, kCompactBook}, {562, kIndexPanel}, {579, kPanelRight},
    };
    if (at.y >= kBottomLineTop) return kBottomLine;
    for (const auto& [x, format] : kColumns)
        if (at.x == x) return format;
    return at.x <= kMarginRight ? kMargin : kPlain;
}

}  // namespace terminal
