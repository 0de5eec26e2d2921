// The rankings of securities, by their items in the menu: which securities each has, in what order they stand
// and what is shown of them.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/draw/painter.h"
#include "terminal/core/paged_list.h"

namespace terminal {

struct Terminal;

// As a ranking sees it.
struct RankedStock {
    RankedStock(const Terminal& terminal, StockRef itsStock);

    const QuoteTables& tables;
    const common::UserConfig& config;
    const StockRef stock;
    const Quote& quote;
    const QuoteSlot& slot;
};

struct RankedText {
    std::string text;
    Colour colour = Colour::kLevel;
};

struct Ranking {
    const char* title;
    double (*figure)(const RankedStock&);
    // In 7 cells.
    RankedText (*text)(const RankedStock&);
    SortOrder order = SortOrder::kLargestFirst;
};

const Ranking& RankingOf(int item);

}  // namespace terminal
