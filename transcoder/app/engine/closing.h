// The end of a market's session: the sources' last word, the day work, and back to standby. For the market's
// thread; the market has been opened.
#pragma once

#include "transcoder/app/engine/market_run.h"

namespace transcoder {

// At its end time. With "REDAYWORK" 0 a day whose history is written isn't worked again.
void CloseMarket(const MarketRun& run);
// On the operator's request, also in test mode and after the close.
void ForceClose(const MarketRun& run);

}  // namespace transcoder
