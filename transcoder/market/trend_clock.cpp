#include "transcoder/market/trend_clock.h"

namespace transcoder {

namespace {

constexpr int kLongDayCategory = 6;

}  // namespace

void TrendClock::StartDay(int date, const CategoryTable& categories, uint32_t delayDate) {
    const bool followsLongDay = categories.market != kHongKong && static_cast<uint32_t>(date) >= delayDate;
    date_ = date;
    stored_ = categories.kinds[0].periods;
    followed_ = categories.kinds[followsLongDay ? kLongDayCategory : 0].periods;
    storedTrendCount_ = common::TrendCount(stored_);
    trendCount_ = common::TrendCount(followed_);
    SetMinute(minute_);
}

void TrendClock::SetMinute(uint16_t minute) {
    minute_ = minute;
    storedTrendIndex_ = common::MinuteToTrendIndex(minute, stored_);
    trendIndex_ = common::MinuteToTrendIndex(minute, followed_);
}

int TrendClock::MinutesSinceOpen() const { return minute_ - stored_.periods[0].start; }

}  // namespace transcoder
