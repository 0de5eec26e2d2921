#include "v5source/link/day_schedule.h"

#include "v5source/settings/exchange_hours.h"

namespace v5 {

bool DaySchedule::IsInSession(const DayMoment& now) const {
    return !now.isHoliday && Time6(session_.start) < now.time && now.time < Time6(session_.end);
}

std::vector<DayAction> DaySchedule::Plan(const DayMoment& now, DayState& state) const {
    const uint32_t start = Time6(announcements_.start);
    const uint32_t end = Time6(announcements_.end);
    std::vector<DayAction> actions;
    const auto begin = [&] {
        if (state.stage == DayStage::kLinkDue) actions.push_back(DayAction::kStartLink);
        if (state.stage != DayStage::kLoaded && (state.isFirst || isPlayed_ || IsInSession(now)))
            actions.push_back(DayAction::kLoadDay);
    };

    // A start behind the day's end serves the day that is over.
    if (state.isFirst && (now.isHoliday || now.time > end)) {
        begin();
        return actions;
    }
    if (!now.isHoliday && state.date != now.date && now.time > start)
        state = {.stage = DayStage::kLinkDue, .isFirst = false, .date = now.date};
    if (!isPlayed_ && (now.isHoliday || now.time < start || now.time >= end))
        actions.push_back(DayAction::kStopLink);
    else
        begin();
    // A recording may be of another day.
    if (!isPlayed_ && !now.isHoliday && now.time > kClosingStateFrom)
        actions.push_back(DayAction::kTakeClosingPrices);
    return actions;
}

std::optional<Serving> DaySchedule::PlanServing(const DayMoment& now, const DayState& state,
                                                bool isConnected) const {
    if (state.stage == DayStage::kLoaded && isConnected) return Serving::kReady;
    if (IsInSession(now)) return Serving::kNotReady;
    return std::nullopt;
}

bool DaySchedule::IsScanTime(const DayMoment& now, int64_t indexAgeMillis) const {
    constexpr int64_t kFreshMillis = 10'000;
    return !now.isHoliday && Time6(announcements_.start) < now.time && now.time < Time6(announcements_.end) &&
           (now.time < kOpenTime || now.time > kCloseTime || indexAgeMillis < kFreshMillis);
}

}  // namespace v5
