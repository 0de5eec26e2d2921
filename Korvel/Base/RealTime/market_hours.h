// What is due at a market's hour, by its trading periods and the clock.
#pragma once

#include "PublicLibrary/DriverData/market_info.h"

namespace relay {

// From a quarter of an hour before the first period to a minute after the last one, the breaks too.
bool IsWorkingHours(const driverdata::MMarketInfo& market);
// For how many seconds pushes have been due in the present period of the market's day; 0 when none are. They
// are 20 seconds after its start, in the last one until so many minutes before its end, and all is later by
// the delay.
int SecondsOfPushes(const driverdata::MMarketInfo& market, int quietMinutes, int delaySeconds);
// Three minutes after the last period of its day.
bool IsClosed(const driverdata::MMarketInfo& market, int delaySeconds);

}  // namespace relay
