#include "terminal/quotes/panels/quote_row_block.h"

#include "terminal/core/tables/quote_figures.h"
#include "terminal/quotes/panels/quote_cells.h"

namespace terminal {
namespace {

using namespace cells;

// Left and right of each row.
using Rows = std::array<const Cell*, 6>;

constexpr Cell kNothing{"", [](const CellScene&, Point) {}};

constexpr Rows kPriceRows{&kPercent, &kOpen, &kTotalVolume, &kHigh, &kCurrentVolume, &kLow};
constexpr Rows kRatioRows{&kOrderRatio, &kVolumeRatio, &kAmount, &kLimitUp, &kEarningsRatio, &kLimitDown};
constexpr Rows kBondRatioRows{&kOrderRatio, &kVolumeRatio, &kAmount, &kValuation, &kEarningsRatio, &kNothing};

std::array<CellPlace, 6> PlacesOf(StockRef stock, const RowBlock& block) {
    const Rows& rows = block.page == RowPage::kPrices ? kPriceRows
                       : IsBond(stock)                ? kBondRatioRows
                                                      : kRatioRows;
    const auto place = [&](int i) {
        const int y = block.y + i / 2 * block.step;
        return CellPlace{*rows[i], i % 2 == 0 ? LeftColumn(y) : RightColumn(y)};
    };
    return {place(0), place(1), place(2), place(3), place(4), place(5)};
}

}  // namespace

void DrawQuoteRowLabels(Terminal& terminal, StockRef stock, const RowBlock& block) {
    CellScene(terminal, stock).DrawLabels(PlacesOf(stock, block));
}

void DrawQuoteRowBlock(Terminal& terminal, StockRef stock, const RowBlock& block) {
    CellScene(terminal, stock).DrawValues(PlacesOf(stock, block));
}

}  // namespace terminal
