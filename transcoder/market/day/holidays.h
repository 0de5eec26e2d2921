// The days on which a market doesn't trade: weekends, and those in "system\cfg\holiday.ini" under the data
// root. Shanghai and Shenzhen share a calendar. For any thread; every call reads the file.
#pragma once

#include <string>

#include "common/calendar.h"

namespace transcoder {

// When the file or its year is missing, which is logged, only weekends are holidays.
bool IsMarketHoliday(const std::string& dataRoot, int market, const common::CalendarTime& date);

// The latest day before the date that is no holiday.
common::CalendarTime GetPrevTradingDay(const std::string& dataRoot, int market,
                                       const common::CalendarTime& date);

}  // namespace transcoder
