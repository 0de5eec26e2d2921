// The user's price alarms, in "ALARM.DAT".
#pragma once

#include <span>
#include <vector>

#include "terminal/core/base/user.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

constexpr size_t kMostAlarms = 200;

// None without the file. Afterwards every quote slot has the place of its last condition among them, or none.
std::vector<common::AlarmCondition> LoadAlarms(const User& user, QuoteTables& tables);
// False when the file wasn't written; it is then as before. For a guest it does nothing, and that is no
// failure.
bool SaveAlarms(const User& user, std::span<const common::AlarmCondition> alarms);

}  // namespace terminal
