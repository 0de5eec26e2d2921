// When a market's categories trade: by their periods, and by the market's end time, HHMM, which leaves out
// the trades behind it. Minutes are those of the day.
#pragma once

#include "transcoder/market/day/categories.h"

namespace transcoder {

// Of the last trades; 0 when the end time leaves out all.
int LastTradeMinute(const common::KindRecord& kind, int endTime);
int LastTradeMinute(const CategoryTable& categories, int endTime);

// The end of the trading period that is the latest to have begun at a minute, of all categories: who has told
// all trades up to it lacks none. 0 before the first one. A period counts from when its first quotes can have
// come.
int TradesDueUntil(const CategoryTable& categories, int endTime, int minute);

}  // namespace transcoder
