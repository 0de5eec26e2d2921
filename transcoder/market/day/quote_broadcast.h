// The records by which terminals on the LAN follow a security.
#pragma once

#include "common/wire/lan_status.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Hands the security's quote to the LAN broadcast. For the market's thread.
void BroadcastQuote(const MarketContext& context, int position);
// Tells the name that the security has now.
void BroadcastName(const MarketContext& context, int position);

// A control record of the trading clock, without a message yet.
common::LanControl MakeControl(const EngineState& state);

}  // namespace transcoder
