// Dates as YYYYMMDD and times as HHMMSS. SplitDate is in common/.
#pragma once

#include <optional>
#include <string>

#include "common/packed_date.h"

namespace terminal {

// A day of the calendar from 1990 to 9999.
bool IsValidDate(int32_t date);
// Never before 1 January 1990; 0 for a date that isn't valid. A negative number of days counts as none.
int32_t DaysBack(int32_t date, int32_t days);
inline int32_t PreviousDay(int32_t date) { return DaysBack(date, 1); }

// As "20240305" and "09:30:00". Empty for a number of fewer than five digits, or of too many.
std::string FormatDate(int32_t date);
std::string FormatTime(int32_t time);

// Days as the bonds count them: every year has 365, and 29 February is the 28th. Nothing when a day doesn't
// exist or the second lies before the first.
std::optional<int> DateToDayCount(common::PackedDateTime from, common::PackedDateTime to);

}  // namespace terminal
