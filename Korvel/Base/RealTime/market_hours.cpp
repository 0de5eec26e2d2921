#include "Korvel/Base/RealTime/market_hours.h"

#include <algorithm>

namespace relay {

using common::DriverMarketInfo;
using common::TradingPeriod;
using driverdata::MMarketInfo;

namespace {

constexpr int kMinuteSeconds = 60;

std::span<const TradingPeriod> PeriodsOf(const DriverMarketInfo& info) {
    return {info.periods, info.periodCount};
}

int EndOfDay(const DriverMarketInfo& info) {
    constexpr int kUsualEnd = 15 * 60;
    int end = 0;
    for (const TradingPeriod period : PeriodsOf(info)) end = std::max<int>(end, period.end);
    return end == 0 ? kUsualEnd : end;
}

// A market that still has an earlier day's tables is not at work.
bool IsOfToday(const DriverMarketInfo& info, const common::CalendarTime& now) {
    return info.date == static_cast<uint32_t>(now.Date8());
}

}  // namespace

bool IsWorkingHours(const MMarketInfo& market) {
    constexpr int kEarlyMinutes = 16, kLateMinutes = 1;
    const DriverMarketInfo info = market.GetBlock();
    const common::CalendarTime now = market.GetMarketNow();
    if (info.periodCount == 0 || !IsOfToday(info, now)) return false;
    int start = INT16_MAX;
    for (const TradingPeriod period : PeriodsOf(info)) start = std::min<int>(start, period.start);
    return now.MinuteOfDay() >= start - kEarlyMinutes && now.MinuteOfDay() <= EndOfDay(info) + kLateMinutes;
}

int SecondsOfPushes(const MMarketInfo& market, int quietMinutes, int delaySeconds) {
    constexpr int kGraceSeconds = 20;
    const DriverMarketInfo info = market.GetBlock();
    const common::CalendarTime now = market.GetMarketNow();
    if (!IsOfToday(info, now)) return 0;
    const int second = now.SecondOfDay() - delaySeconds;
    const int lastSecond = (EndOfDay(info) - quietMinutes) * kMinuteSeconds;
    for (const TradingPeriod period : PeriodsOf(info)) {
        const int start = period.start * kMinuteSeconds + kGraceSeconds;
        if (second >= start && second < std::min(period.end * kMinuteSeconds, lastSecond))
            return second - start;
    }
    return 0;
}

bool IsClosed(const MMarketInfo& market, int delaySeconds) {
    constexpr int kPauseMinutes = 3;
    const DriverMarketInfo info = market.GetBlock();
    const common::CalendarTime now = market.GetMarketNow();
    return IsOfToday(info, now) &&
           now.SecondOfDay() >= (EndOfDay(info) + kPauseMinutes) * kMinuteSeconds + delaySeconds;
}

}  // namespace relay
