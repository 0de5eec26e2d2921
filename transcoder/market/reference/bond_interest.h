// "gzlx.txt", the terminal's page of treasury-bond interest. Shanghai and Shenzhen share it: each puts its
// section of the day behind the other one's, and what is of another day goes.
#pragma once

#include <optional>
#include <string>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// A prepared page takes its place; without that and a base driver (null) the page stays. Markets may call it
// at the same time.
void WriteBondInterest(const MarketContext& context, const CQuoteDriver* base,
                       const std::optional<std::string>& prepared);

}  // namespace transcoder
