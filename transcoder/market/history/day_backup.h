// The folder "<YYYYMMDD>.DAT" beside a market's realtime files, from which the terminal shows a past day:
// copies of the day's files, and its trends and volumes arranged by security.
#pragma once

#include "transcoder/market/history/closed_market.h"

namespace transcoder {

// After the daily report. Makes the folder, then removes the oldest beyond the number to be kept. False when
// the folder lacks something of the day, which is logged.
bool BackupDayFiles(const ClosedMarket& market);

}  // namespace transcoder
