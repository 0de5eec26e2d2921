// The day of one security after the other, minute by minute, read back from the trend file and the tick file.
// The two are open while the object lives. What they lack reads as zeros; a damaged chain of ticks ends at
// its last readable one, which is logged.
#pragma once

#include <vector>

#include "common/datatree/tick_file.h"
#include "common/datatree/trend_file.h"
#include "transcoder/market/history/stock_rows.h"

namespace transcoder {

class MinuteSeries {
public:
    explicit MinuteSeries(const ClosedMarket& market);
    ~MinuteSeries() { market_.files.CloseTrendAndTickFiles(); }
    MinuteSeries(const MinuteSeries&) = delete;
    MinuteSeries& operator=(const MinuteSeries&) = delete;

    // False when one of the files can't be opened, which is logged.
    bool IsOpen() const { return isOpen_ && tickFileLength_ >= 0; }

    // A record for each trend position, with the totals of the day so far; zero where a stock had no trade.
    // The caller may change them; they last until the next call.
    std::vector<common::TrendRecord>& BuildMinuteTrend(int position);
    // Of the security that BuildMinuteTrend was last called for, in the order of trade, each at one of the
    // day's trend positions.
    const std::vector<common::TickRecord>& Ticks() const { return ticks_; }

private:
    void ReadTicks(int position);
    void AddLostTicks(int position);
    // Adds the ticks of the block at the cursor and moves it to the next; false at the end of the walk.
    bool ReadTickChunk(int position, int64_t& cursor);
    void ReadOwnSeries(int stock);
    void TakeTicks(int stock);

    const ClosedMarket& market_;
    const bool isOpen_;
    const int64_t tickFileLength_;
    StockRows<common::StockTrendRecord> rows_;
    std::vector<common::TickRecord> ticks_;
    std::vector<common::TrendRecord> slots_;
};

}  // namespace transcoder
