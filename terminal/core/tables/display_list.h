// The indexes that the user wants to see side by side.
#pragma once

#include "terminal/core/base/user.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// At most 12, from the user's "INDEX.INI" or else the installation's. None for a guest.
std::vector<StockRef> LoadDisplayList(const User& user, const QuoteTables& tables);

}  // namespace terminal
