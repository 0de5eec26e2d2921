#include "transcoder/market/day/trend_clock.h"

namespace transcoder {

void TrendClock::StartDay(int date, const CategoryTable& categories, uint32_t delayDate) {
    const common::TradingPeriods& longDay = categories.kinds[kLongDayCategory].periods;
    const bool followsLongDay = categories.market != kHongKong && static_cast<uint32_t>(date) >= delayDate &&
                                common::TrendCount(longDay) > 1;
    date_ = date;
    stored_ = categories.kinds[0].periods;
    followed_ = followsLongDay ? longDay : stored_;
    open_ = stored_.periods[0].start;
    storedTrendCount_ = common::TrendCount(stored_);
    trendCount_ = common::TrendCount(followed_);
    SetMinute(minute_);
}

void TrendClock::SetMinute(uint16_t minute) {
    minute_ = minute;
    storedTrendIndex_ = common::MinuteToTrendIndex(minute, stored_);
    trendIndex_ = common::MinuteToTrendIndex(minute, followed_);
}

int TrendClock::MinutesSinceOpen() const { return minute_ - open_; }

}  // namespace transcoder
