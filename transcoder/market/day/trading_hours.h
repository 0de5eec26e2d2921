// When a market's categories trade: by their periods, and by the market's end time, HHMM, which leaves out
// the trades behind it. Minutes are those of the day.
#pragma once

#include "transcoder/market/day/categories.h"

namespace transcoder {

// Of the last trades; 0 when the end time leaves out all.
int LastTradeMinute(const common::KindRecord& kind, int endTime);
int LastTradeMinute(const CategoryTable& categories, int endTime);

enum class Trading { kNotBegun, kGoesOn, kPaused };

// Of all categories. Trading goes on when its first quotes can have come.
Trading TradingAt(const CategoryTable& categories, int endTime, int minute);

}  // namespace transcoder
