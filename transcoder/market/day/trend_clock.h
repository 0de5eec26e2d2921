// Where a market stands in its day: the trading date, the minute of the last flush, and the trend positions
// that follow from it. Set by the market's thread; any thread may read it.
#pragma once

#include <atomic>
#include <cstdint>

#include "transcoder/market/day/categories.h"

namespace transcoder {

class TrendClock {
public:
    // The day's periods. From delayDate (YYYYMMDD) on, Shanghai and Shenzhen follow category 6 instead of
    // category 0, if it has any; which of them is settled here for the whole day.
    void StartDay(int date, const CategoryTable& categories, uint32_t delayDate);
    void SetMinute(uint16_t minute);

    int Date() const { return date_; }
    uint16_t Minute() const { return minute_; }
    // By the category that the day follows: the size of all series and where they stand.
    int GetTrendCount() const { return trendCount_; }
    int GetTrendIndex() const { return trendIndex_; }
    // By category 0.
    int StoredTrendCount() const { return storedTrendCount_; }
    int StoredTrendIndex() const { return storedTrendIndex_; }
    // Before the open of category 0 negative; it counts in Hong Kong, where trades come so early.
    int MinutesSinceOpen() const;

private:
    common::TradingPeriods stored_{};
    common::TradingPeriods followed_{};
    std::atomic<int> date_ = 0;
    std::atomic<uint16_t> minute_ = 0;
    std::atomic<int> open_ = 0;
    std::atomic<int> trendCount_ = 1;
    std::atomic<int> trendIndex_ = 0;
    std::atomic<int> storedTrendCount_ = 1;
    std::atomic<int> storedTrendIndex_ = 0;
};

}  // namespace transcoder
