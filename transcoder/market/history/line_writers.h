// The steps of the day work that add the day to the lines of all securities. A line that can't be written is
// passed over and named in the failures; each step logs once how many there were. False when the step has
// failed as a whole or ended early.
#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "transcoder/market/history/closed_market.h"
#include "transcoder/market/history/security_folder.h"

namespace transcoder {

// The lines that could not be written, each by its kind and its security.
using FailedLines = std::vector<std::string>;

// Ends at the next security when the switch is turned off.
bool WriteDayLines(const ClosedMarket& market, const std::atomic<bool>& isEnabled, FailedLines& failures);
// These two then drop the days that the settings don't keep.
bool WriteFiveMinuteLines(const ClosedMarket& market, FailedLines& failures);
bool WriteOneMinuteLines(const ClosedMarket& market, FailedLines& failures);

// For readers of the day lines.
SecurityFolder DayLineFolder(const ClosedMarket& market);

}  // namespace transcoder
