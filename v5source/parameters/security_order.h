// The order that a day's tables share: indexes first, then the securities of each category, in the order in
// which the files told them. A category that the market doesn't list comes behind all others.
#pragma once

#include "v5source/parameters/new_day.h"
#include "v5source/settings/name_patterns.h"

namespace v5 {

// Fills the tables that have a record for each security, and counts the categories. The depositary receipts
// must be known. False, with nothing done, for more securities than a table holds.
bool PutInOrder(std::vector<Security> securities, const MNameCodeExTable& patterns, DayTables& day);

}  // namespace v5
