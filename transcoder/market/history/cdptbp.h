// "CDPTBP": for each stock the reference prices of the next day and its last five days, from its day line.
#pragma once

#include "transcoder/market/history/closed_market.h"
#include "transcoder/market/history/line_file.h"

namespace transcoder {

// After the day lines. False when the file is still the old one.
bool WriteCdptbp(const ClosedMarket& market);

// From today's quote and the last days of the line, oldest first: at least one, and six are enough.
common::CdptbpRecord MakeCdptbpRecord(const common::NowRecord& now, const Lines& days, int tradingUnit);

}  // namespace transcoder
