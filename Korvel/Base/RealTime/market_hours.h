// What is due at a market's hour, by its trading periods and the clock.
#pragma once

#include "PublicLibrary/DriverData/market_info.h"

namespace relay {

// From a quarter of an hour before the first period to a minute after the last one, the breaks too.
bool IsWorkingHours(const driverdata::MMarketInfo& market);
// In a period of its day, which begins 20 seconds late and ends for the last time so many minutes early. All
// of it is later by the delay.
bool IsPushExpected(const driverdata::MMarketInfo& market, int quietMinutes, int delaySeconds);
// Three minutes after the last period of its day.
bool IsClosed(const driverdata::MMarketInfo& market, int delaySeconds);

}  // namespace relay
