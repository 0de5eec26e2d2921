#include "common/datatree/trading_periods.h"

#include <algorithm>
#include <span>

namespace common {

namespace {

std::span<const TradingPeriod> PeriodsOf(const TradingPeriods& periods) {
    return {periods.periods, std::min<size_t>(periods.count, TradingPeriods::kMaximum)};
}

}  // namespace

uint16_t TrendCount(const TradingPeriods& periods) {
    int count = 1;
    for (const TradingPeriod& period : PeriodsOf(periods)) count += period.end - period.start;
    return static_cast<uint16_t>(count);
}

uint16_t MinuteToTrendIndex(uint16_t minute, const TradingPeriods& periods) {
    int index = 0;
    for (const TradingPeriod& period : PeriodsOf(periods)) {
        if (minute <= period.start) break;
        index += std::min(minute, uint16_t{period.end}) - period.start;
    }
    return static_cast<uint16_t>(index);
}

uint16_t TrendIndexToMinute(uint16_t index, const TradingPeriods& periods) {
    int left = index;
    uint16_t last = 0;
    for (const TradingPeriod& period : PeriodsOf(periods)) {
        const int length = period.end - period.start;
        if (left <= length) return static_cast<uint16_t>(period.start + left);
        left -= length;
        last = period.end;
    }
    return last;
}

}  // namespace common
