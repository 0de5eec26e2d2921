// For formulas that fill a slot of their result row by row.
#pragma once

#include <algorithm>

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

constexpr int kHundredPercent = 100'000;

// Fills a slot from that row on. The function is asked for each row in turn, so it may build on the rows
// before.
template <class ValueOf>
void FillSlot(IndicatorResult& result, int slot, int firstRow, ValueOf valueOf) {
    for (int row = firstRow; row < result.Count(); ++row) result.rows[row][slot] = valueOf(row);
    result.firstRows[slot] = std::min(firstRow, result.Count());
}

}  // namespace terminal
