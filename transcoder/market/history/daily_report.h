// "TODAY", the day of a market as a text for the terminal: its leading indexes, the close of every stock, and
// three rankings of each category.
#pragma once

#include "transcoder/market/history/closed_market.h"

namespace transcoder {

// False when the file is still the old one.
bool WriteToday(const ClosedMarket& market);

}  // namespace transcoder
