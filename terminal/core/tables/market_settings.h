// What an installation's settings texts say about the markets, once these are loaded. A missing file leaves
// the defaults.
#pragma once

#include <array>
#include <vector>

#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// "ZSKIND.INI": sets the extra category and the groups of its securities. It has groups only when it is
// Shanghai's last category; its number, name and mode are kept in any case.
void LoadExtraCategory(QuoteTables& tables);

// "MERVO.INI": the unit of each quote slot of the futures.
std::vector<int> LoadTradingUnits(const QuoteTables& tables);

// "QIHUO.INI": for each category of the futures 2 when its volumes count both sides, else 1.
std::array<int, common::kCategoryCount> LoadVolumeDivisors(const QuoteTables& tables);

// "GZQH.INI". Without it there is one group, of the index futures. A leader that isn't found is the default.
std::vector<FuturesGroup> LoadFuturesGroups(const QuoteTables& tables, StockRef defaultLeader);

}  // namespace terminal
