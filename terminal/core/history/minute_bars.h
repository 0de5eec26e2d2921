// Bars of minutes: those of the files, and today's behind them until the close has written it. No bar reaches
// over two days, and a day's first one includes the opening auction.
#pragma once

#include "terminal/core/history/line_files.h"
#include "terminal/core/tables/trade_cache.h"

namespace terminal {

// The file's last day, and today from the trades. None for an index, and for a future without the trend file.
Bars BuildOneMinuteBars(const QuoteTables& tables, LineFiles& files, TradeCache& trades, StockRef stock);

// Of five minutes and more; today from the trades, of an index from its trend, and from the quote. The file's
// bars leave room for a whole day.
Bars BuildMinuteBars(const QuoteTables& tables, LineFiles& files, TradeCache& trades, StockRef stock,
                     BarPeriod period, int mostBars);

}  // namespace terminal
