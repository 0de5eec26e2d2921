// The state of the market in three dBASE tables: other programs can read them, and a driver that starts in
// mid-day begins with them.
#pragma once

#include <string>

#include "PublicLibrary/DriverData/driver_host.h"
#include "v5source/store/day_tables.h"

namespace v5 {

// Makes each file anew. One whose table is empty isn't written. A failure is logged, and leaves the old file.
void SaveSnapshots(const DayTables& day, const std::string& folder, const driverdata::DriverHost& host);
// Brings the quotes of the day's securities into a day that nobody uses yet. What is no table of that day is
// removed. True when all three files were there and right; the log tells of each.
bool LoadSnapshots(const std::string& folder, const driverdata::DriverHost& host, DayTables& day);

}  // namespace v5
