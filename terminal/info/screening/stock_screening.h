// What the conditions of "智能选股" test. Five groups have theirs, each with numbers of its own.
#pragma once

#include <span>
#include <vector>

#include "common/datatree/terminal_files.h"
#include "terminal/core/config/screening_conditions.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// The stocks that pass all conditions, in their order. The group is the item of the menu. A condition that it
// doesn't have passes nothing. Some conditions read the earlier prices of their markets anew.
std::vector<StockRef> RunStockScreening(QuoteTables& tables, const common::UserConfig& config, int group,
                                        std::span<const ScreeningCondition> conditions,
                                        std::vector<StockRef> stocks);

}  // namespace terminal
