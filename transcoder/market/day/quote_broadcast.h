// The record by which terminals on the LAN follow a security.
#pragma once

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Hands the security's quote to the LAN broadcast. For the market's thread.
void BroadcastQuote(const MarketContext& context, int position);

}  // namespace transcoder
