// A date and time in 32 bits, as the history files and the daily report keep it: year (12 bits), month (4),
// day (5), hour (5) and minute (6), so that packed values compare in the order of time. A day that its month
// does not have counts into the next month.
#pragma once

#include <cstdint>

namespace common {

using PackedDateTime = uint32_t;

// The parts of YYYYMMDD; false when the month or the day cannot be one. All parts are 0 for a number of fewer
// than five or more than eight digits.
bool SplitDate(int32_t date, uint16_t& year, uint16_t& month, uint16_t& day);

// From YYYYMMDD and HHMM. The date part is 0 when SplitDate refuses the date.
PackedDateTime PackDateTime(int32_t date, uint32_t time);
// YYYYMMDD
int32_t PackedToDate(PackedDateTime packed);
// MMDDHHMM
int32_t PackedToMonthDayTime(PackedDateTime packed);

// 0 Sunday to 6 Saturday.
int GetPackedWeekDay(PackedDateTime packed);

// These keep hour and minute.
PackedDateTime NextPackedDay(PackedDateTime packed);
PackedDateTime PrevPackedDay(PackedDateTime packed);
// The Saturday of the week, which begins on Sunday.
PackedDateTime GetPackedWeekEnd(PackedDateTime packed);

bool IsSamePackedDay(PackedDateTime a, PackedDateTime b);
bool IsSamePackedWeek(PackedDateTime a, PackedDateTime b);
bool IsSamePackedMonth(PackedDateTime a, PackedDateTime b);

// 1, -1 or 0: the order of the dates alone, and of the whole values.
int ComparePackedDate(PackedDateTime a, PackedDateTime b);
int ComparePackedDateTime(PackedDateTime a, PackedDateTime b);

}  // namespace common
