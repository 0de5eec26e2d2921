// The pairs of securities in ".\cfg\gggl.ini".
#pragma once

#include <vector>

#include "transcoder/market/day/market_day.h"

namespace transcoder {

// The pairs of the market's day, in the order of their groups. One that leads into another market is left
// out: the quote road takes both positions as the market's own.
std::vector<LinkedStock> ReadLinkedStocks(int market, const MarketDay& day);

}  // namespace transcoder
