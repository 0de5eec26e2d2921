#include "PublicLibrary/EngineLib/UnitCode/CommUnit/minute_counter.h"

#include "platform/clock.h"

namespace engine {

namespace {

int64_t PresentMinute() { return platform::WallSeconds() / 60; }

}  // namespace

void MMinuteCounter::Add(uint32_t events) {
    const int64_t number = PresentMinute();
    const int32_t date = platform::WallTime().Date8();
    const std::lock_guard lock(mutex_);
    Minute& minute = minutes_[number % minutes_.size()];
    if (minute.number != number) minute = {number, 0};
    minute.events += events;
    if (date_ != date) dayTotal_ = 0;
    date_ = date;
    dayTotal_ += events;
}

void MMinuteCounter::Reset() {
    const std::lock_guard lock(mutex_);
    minutes_ = {};
    dayTotal_ = 0;
}

uint32_t MMinuteCounter::CountBetween(int64_t first, int64_t last) const {
    const std::lock_guard lock(mutex_);
    uint32_t events = 0;
    for (const Minute& minute : minutes_)
        if (minute.number >= first && minute.number <= last) events += minute.events;
    return events;
}

uint32_t MMinuteCounter::GetLastMinute() const {
    const int64_t last = PresentMinute() - 1;
    return CountBetween(last, last);
}

uint32_t MMinuteCounter::GetLastTenMinutes() const {
    const int64_t present = PresentMinute();
    return CountBetween(present - 9, present);
}

uint64_t MMinuteCounter::GetDayTotal() const {
    const int32_t date = platform::WallTime().Date8();
    const std::lock_guard lock(mutex_);
    return date_ == date ? dayTotal_ : 0;
}

}  // namespace engine
