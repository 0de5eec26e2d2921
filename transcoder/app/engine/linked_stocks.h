// The pairs of securities in ".\cfg\gggl.ini".
#pragma once

#include <vector>

#include "transcoder/market/host.h"
#include "transcoder/market/market_day.h"

namespace transcoder {

// Those of the market's day, in the order of their groups.
std::vector<LinkedStock> ReadLinkedStocks(int market, const MarketDay& day);

}  // namespace transcoder
