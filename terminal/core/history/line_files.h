// A security's day, 5-minute and 1-minute files, and how today's figures continue them.
#pragma once

#include "terminal/core/base/paths.h"
#include "terminal/core/history/bar_record.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// The last records, at most so many, in the file's units. None without the file.
DayRecords ReadLine(const QuoteTables& tables, StockRef stock, HistoryFile line, int count);

// Whether its days have DayRecord::value.
bool HasDayValue(StockRef stock);

// Whether today is to be added to a line that ends on the date (YYYYMMDD; 0 for an empty one).
bool LacksToday(const QuoteTables& tables, StockRef stock, int32_t lastDate);

// What makes a lot in the volume of a quote, a trade or a trend; that of an index counts lots already.
int VolumeOfLot(const QuoteTables& tables, StockRef stock);

}  // namespace terminal
