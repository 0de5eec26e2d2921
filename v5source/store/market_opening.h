// With what a new trading day begins, before its securities are known.
#pragma once

#include "v5source/settings/holidays.h"
#include "v5source/store/day_tables.h"

namespace v5 {

// Sets the market's date, time, periods and categories.
void OpenMarket(const MOptionIO& options, const MHolidayList& holidays, const driverdata::DriverHost& host,
                DayTables& day);

// Reads which categories change their trading hours. False without the file.
bool LoadTypePeriods(const driverdata::DriverHost& host, DayTables& day);

}  // namespace v5
