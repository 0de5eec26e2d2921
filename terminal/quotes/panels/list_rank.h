// Where a security stands among the members of a list.
#pragma once

#include "terminal/core/base/stock_ref.h"

namespace terminal {

struct Terminal;

struct ListRank {
    // Members above their previous close.
    int rising = 0;
    // By the change, from 1; 0 for a security without a trade.
    int rank = 0;
};
ListRank RankInList(const Terminal& terminal, StockRef stock, int list);

}  // namespace terminal
