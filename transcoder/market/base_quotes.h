// Quotes for the securities that a market's Level-1 or Level-2 source lacks: they come from its base driver.
#pragma once

#include "transcoder/market/quote_road.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

// One round over the securities that the market's source lacks. True when a quote was applied.
bool ApplyBaseQuotes(MarketContext& context, QuoteRoad& road, TickFile& ticks);

// Whether the record has changed and the file that it is from has the quotes of the date, YYYYMMDD.
bool IsBaseQuoteWanted(int market, const CQuoteDriver& base, int date, const QuoteRecord& quote);

}  // namespace transcoder
