// Bars of a day and longer, from the records of days.
#pragma once

#include <span>

#include "terminal/core/history/bar_record.h"
#include "terminal/core/tables/ex_rights.h"

namespace terminal {

// From the quote, as the close will write it. Flat at the previous close until the first trade.
DayRecord MakeTodayBar(const QuoteTables& tables, StockRef stock);

// Whether two dates (YYYYMMDD) lie in one week, month, quarter, half year or year.
bool SamePeriod(int32_t date, int32_t previousDate, BarPeriod period);

// Runs of several days are counted from the first record.
Bars AggregateBars(std::span<const DayRecord> days, BarPeriod period, int daysOfRun);
// 0 is Sunday.
Bars SelectBarsByWeekday(std::span<const DayRecord> days, int weekday);

// Gives each bar those of the latest event up to its date.
void FillTradableShares(Bars& bars, std::span<const ExRightsEvent> events);

}  // namespace terminal
