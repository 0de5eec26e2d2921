// The order of a market's securities for one day, built from its base driver's records: indexes first, then
// stocks by category and code. Every file and array of the day is laid out by it.
#pragma once

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Of Shenzhen's listed funds whose class the source calls kFlof.
constexpr int kFlofPriceUnit = 10000;

// Publishes a new day with the securities in their order and the room of the one published so far. False when
// the base driver is missing or not ready, or has too many securities; nothing has changed then.
bool InitCodeTable(MarketContext& context);

// "nametbl" in the history folder. False when it isn't written whole.
bool WriteNameTable(const MarketContext& context);
// One security's record of it, with the name that it has now. False when it isn't written, or when another
// security stands there.
bool WriteNameRecord(const MarketContext& context, int position);

// Price unit and lot of a security, from its source's record.
void TakeUnits(int market, const QuoteRecord& quote, L2SnapshotRecord& stock);

}  // namespace transcoder
