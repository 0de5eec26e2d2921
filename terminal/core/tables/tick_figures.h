// What a trade of the day's ticks tells beside the one before it.
#pragma once

#include "terminal/core/tables/quote_tables.h"
#include "terminal/core/tables/side_data.h"

namespace terminal {

// What the first tick of the day is compared with.
TickRecord DayStart(const QuoteTables& tables, StockRef stock, const TickRecord& first);

// Minutes of the day.
int ClockMinuteOf(const TickRecord& tick, const common::TradingPeriods& periods);

// Positive for a buyer's price, negative for a seller's, 0 for neither, by the best bid and ask before it.
int64_t SideOfPrice(int32_t price, int32_t bid, int32_t ask);

// Below 1 when that isn't known. Of a future, the contracts that were opened.
int64_t TradesIn(const SideData& side, StockRef stock, const TickRecord& tick, const TickRecord& before);
int64_t ClosedContracts(const SideData& side, StockRef stock, const TickRecord& tick,
                        const TickRecord& before);

}  // namespace terminal
