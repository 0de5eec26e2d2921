// A security's day, 5-minute and 1-minute files, and how today's figures continue them.
#pragma once

#include "terminal/core/base/paths.h"
#include "terminal/core/history/bar_record.h"
#include "terminal/core/history/last_used.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// Enough for a screen of charts, and for what each is compared with.
constexpr size_t kKeptHistories = 8;

// What was read last is kept for its trading date, so that a new quote opens no file.
class LineFiles {
public:
    explicit LineFiles(const QuoteTables& tables) : tables_(tables) {}

    // The last records, at most so many, in the file's units. None without the file, and while it can't be
    // read. Valid until the next call.
    const DayRecords& Read(StockRef stock, HistoryFile line, int count);

private:
    struct Key {
        StockRef stock;
        int32_t tradingDate = 0;
        HistoryFile line = HistoryFile::kDays;
        int count = 0;
        bool operator==(const Key&) const = default;
    };

    const QuoteTables& tables_;
    LastUsed<Key, DayRecords> kept_{kKeptHistories};
};

// Whether its days have DayRecord::value.
bool HasDayValue(StockRef stock);

// Whether today is to be added to a line that ends on the date (YYYYMMDD; 0 for an empty one).
bool LacksToday(const QuoteTables& tables, StockRef stock, int32_t lastDate);

}  // namespace terminal
