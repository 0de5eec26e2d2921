// The minute series of a market: "rukhisn", "rukvbs", "rukhisn2" and "rukhisn3", with the records of the
// current minute behind them. Indexes and stocks with a series of their own are written at each change, the
// rows of all stocks once a minute.
#pragma once

#include "transcoder/market/market_context.h"

namespace transcoder {

class TrendFiles {
public:
    explicit TrendFiles(MarketContext& context) : context_(context) {}

    // Makes the files for a new day or goes on with them. False when one can't be opened.
    bool InitTrendData();

    // The security's record of the current minute, from its snapshot and NowRecord.
    void UpdateTrend(int position);
    // With the index's last price.
    void UpdateIndexBar(int position);
    // With the price of a trade at its trend position.
    void UpdateStockMinuteBar(int position, int trendIndex, uint32_t price);

    // The bars and rows of the minute that ends.
    void WriteMinute();
    // The volume records of the current trend position.
    void WriteVbs();

private:
    MarketContext& context_;
};

}  // namespace transcoder
