// "gzlx.txt", the terminal's page of treasury-bond interest. Shanghai and Shenzhen share it: the first of the
// day replaces it with its section, the other one adds its own.
#pragma once

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// A prepared page in the folder JWGZLX_PATH is copied instead; without that and a base driver (null) the page
// stays. Sets the market's g_bHltLoaded in any case. Markets may call it at the same time.
void WriteBondInterest(const MarketContext& context, const CQuoteDriver* base);

}  // namespace transcoder
