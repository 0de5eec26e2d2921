// The steps of the day work that add the day to the lines of all securities. A line that can't be written is
// passed over; each step logs once how many there were. False unless the step has written all that is due.
#pragma once

#include <atomic>

#include "transcoder/market/history/closed_market.h"
#include "transcoder/market/history/security_folder.h"

namespace transcoder {

// Ends at the next security when the switch is turned off.
bool WriteDayLines(const ClosedMarket& market, const std::atomic<bool>& isEnabled);
// These two then drop the days that the settings don't keep.
bool WriteFiveMinuteLines(const ClosedMarket& market);
bool WriteOneMinuteLines(const ClosedMarket& market);

// For readers of the day lines.
SecurityFolder DayLineFolder(const ClosedMarket& market);

}  // namespace transcoder
