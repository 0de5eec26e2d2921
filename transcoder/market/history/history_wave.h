// "hisstat": the volatility of every security over the 30 trading days before today, for programs of others.
#pragma once

#include "transcoder/market/history/closed_market.h"

namespace transcoder {

// After the day lines. False when the file is still the old one.
bool WriteHistoryWave(const ClosedMarket& market);

}  // namespace transcoder
