// The terminal's pages of the exchange-traded funds, "<fund code>.TXT" in the market's realtime folder: one
// for each creation and redemption list of the trading date. "..\SYSTEM\CFG\SSQD.INI" says where the lists
// are. A list that breaks off gives a page that ends there; the page of a fund without a list stays.
#pragma once

#include <string_view>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

void WriteShEtfPages(MarketContext& context);
void WriteSzEtfPages(MarketContext& context);

// The first run of printable ASCII characters behind the line's first "="; empty when there is none.
std::string_view GetIniValue(std::string_view line);

}  // namespace transcoder
