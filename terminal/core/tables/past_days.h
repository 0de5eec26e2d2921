// The days before the trading date that the data tree keeps: a dated folder of each market, and the news.
#pragma once

#include <optional>

#include "terminal/core/tables/side_data.h"
#include "terminal/core/tables/trends.h"

namespace terminal {

// The newest ten. A Hong Kong day with other trend positions than today's keeps its place, as 0.
BackupDates ListBackupDates(const QuoteTables& tables, int market);
// Before Shanghai's trading date, or Shenzhen's when that is off.
BackupDates ListNewsDates(const QuoteTables& tables);

struct PastDayInfo {
    // YYYYMMDD.
    int32_t date = 0;
    // The security's place among all of that day.
    int position = 0;
    int32_t prevClose = 0;
    int32_t high = 0;
    int32_t low = 0;
};

struct PastDay : PastDayInfo {
    // As many records as today's.
    Trend trend;
};

// Day 1 is the newest of the market's backup dates. Nothing when the day, a file or the security isn't kept.
std::optional<PastDayInfo> ReadPastDayInfo(const QuoteTables& tables, const SideData& side, StockRef stock,
                                           int dayNumber);
std::optional<PastDay> ReadPastDayTrend(const QuoteTables& tables, const SideData& side, StockRef stock,
                                        int dayNumber);

}  // namespace terminal
