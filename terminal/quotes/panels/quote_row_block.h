// Three rows of two values, which the five-level panel, the futures panel and the right-hand box show.
#pragma once

#include "terminal/core/base/stock_ref.h"

namespace terminal {

struct Terminal;

// The order ratio, amount and limits; the day's change, volumes and prices.
enum class RowPage { kRatios, kPrices };

struct RowBlock {
    RowPage page = RowPage::kPrices;
    // Of the first of the three rows, and from one to the next.
    int y = 0;
    int step = 16;
};

// Which figures stand in the rows depends on the kind of the security. The labels need a cleared ground.
void DrawQuoteRowLabels(Terminal& terminal, StockRef stock, const RowBlock& block);
void DrawQuoteRowBlock(Terminal& terminal, StockRef stock, const RowBlock& block);

}  // namespace terminal
