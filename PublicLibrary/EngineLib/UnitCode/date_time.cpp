/*
 * Converts between seconds and calendar fields or text, and measures intervals on the tick counts
 * of the platform. Parsing goes through TakeParsed, which leaves either a valid time or -1 in the
 * object. The rate meter does its work in Updated, which its operations call first, so a period
 * ends only when somebody next uses the meter.
 */
#include "PublicLibrary/EngineLib/UnitCode/date_time.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>

#include "platform/clock.h"

namespace engine {

namespace {

constexpr const char* kInvalidText = "无效的日期或时间";

// The rest has no leading zeros: 61005 gives "61[5]".
MString InThousands(uint64_t count) {
    return MString::FormatString("%" PRIu64 "[%" PRIu64 "]", count / 1000, count % 1000);
}

// Stays at the largest value instead of wrapping to a small one.
uint32_t Limited(uint64_t number) { return static_cast<uint32_t>(std::min<uint64_t>(number, UINT32_MAX)); }

}  // namespace

MDateTime MDateTime::Now() { return MDateTime(static_cast<int32_t>(platform::WallSeconds())); }

Result MDateTime::TakeParsed(int fieldsFound, const common::CalendarTime& time) {
    // sscanf gives 0 when nothing matches and a negative number for an empty text. One field is
    // enough; the others keep the values they were set to before.
    seconds_ = fieldsFound > 0 ? common::Seconds32Of(time) : -1;
    return IfValid(kSuccess);
}

Result MDateTime::ParseDateTime(const MString& text) {
    common::CalendarTime time{0, 0, 0};
    return TakeParsed(std::sscanf(text.GetBuffer(), "%4d-%2d-%2d %2d:%2d:%2d", &time.year, &time.month,
                                  &time.day, &time.hour, &time.minute, &time.second),
                      time);
}

Result MDateTime::ParseDate(const MString& text) {
    common::CalendarTime time{0, 0, 0};
    return TakeParsed(std::sscanf(text.GetBuffer(), "%4d-%2d-%2d", &time.year, &time.month, &time.day), time);
}

Result MDateTime::ParseTime(const MString& text) {
    common::CalendarTime time;
    return TakeParsed(std::sscanf(text.GetBuffer(), "%2d:%2d:%2d", &time.hour, &time.minute, &time.second),
                      time);
}

MString MDateTime::FormatDateTime() const {
    // Tests here as well, so that the text for an invalid time appears once and not for each half.
    return IsValid() ? FormatDate() + " " + FormatTime() : kInvalidText;
}

MString MDateTime::FormatDate() const {
    const common::CalendarTime time = Fields();
    return IsValid() ? MString::FormatString("%04d-%02d-%02d", time.year, time.month, time.day)
                     : kInvalidText;
}

MString MDateTime::FormatTime() const {
    const common::CalendarTime time = Fields();
    return IsValid() ? MString::FormatString("%02d:%02d:%02d", time.hour, time.minute, time.second)
                     : kInvalidText;
}

Result MDateTime::GetDate(uint16_t& year, uint16_t& month, uint16_t& day) const {
    if (!IsValid()) return kInvalidTime;
    const common::CalendarTime time = Fields();
    year = static_cast<uint16_t>(time.year);
    month = static_cast<uint16_t>(time.month);
    day = static_cast<uint16_t>(time.day);
    return kSuccess;
}

Result MDateTime::GetTime(uint16_t& hour, uint16_t& minute, uint16_t& second) const {
    if (!IsValid()) return kInvalidTime;
    const common::CalendarTime time = Fields();
    hour = static_cast<uint16_t>(time.hour);
    minute = static_cast<uint16_t>(time.minute);
    second = static_cast<uint16_t>(time.second);
    return kSuccess;
}

int32_t MDateTime::DayNumber() const {
    const common::CalendarTime time = Fields();
    // Goes through the calendar fields and doesn't divide the seconds, so that the day changes at
    // midnight in China and not in UTC.
    return common::DayNumber(time.year, time.month, time.day);
}

MString MDateTime::FormatElapsed() const {
    const int32_t seconds = SecondsSince();
    // The hours aren't reduced to days: 90061 seconds give "25:01:01".
    return MString::FormatString("%02d:%02d:%02d", seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

uint32_t MCounter::Start() { return start_ = static_cast<uint32_t>(platform::TickMillis()); }

// The unsigned difference holds across the wrap: from 0xFFFFFF00 to 0x100 it is 512.
uint32_t MCounter::GetElapsed() const { return static_cast<uint32_t>(platform::TickMillis()) - start_; }

MString MCounter::FormatElapsed() const { return InThousands(GetElapsed()); }

void MHighResTimer::Start() { start_ = platform::TickMicros(); }

uint64_t MHighResTimer::GetElapsedMicros() const { return platform::TickMicros() - start_; }

MString MHighResTimer::FormatElapsed() const { return InThousands(GetElapsedMicros()); }

MRateMeter::MRateMeter(uint32_t periodSeconds) {
    // SetPeriod would take 0 as 20 seconds, so it is raised to 1 first.
    SetPeriod(std::max(periodSeconds, 1u));
    // A clear counter would count from the start of the machine and end the first period at once.
    sinceUpdate_.Start();
}

uint32_t MRateMeter::SetPeriod(uint32_t seconds) {
    constexpr uint64_t kDefaultSeconds = 20;
    // Multiplied in 64 bits: from 4294968 seconds on, the product exceeds 32 bits and is limited.
    return periodMillis_ = Limited((seconds == 0 ? kDefaultSeconds : seconds) * 1000);
}

MRateMeter& MRateMeter::Updated() {
    // Can be longer than the period if nobody called, so the rate below is divided by the real
    // time. It isn't 0 there, as a period has at least 1000 ms.
    const uint32_t millis = sinceUpdate_.GetElapsed();
    if (millis < periodMillis_) return *this;
    sinceUpdate_.Start();
    const uint64_t delta = total_ - totalAtUpdate_;
    totalAtUpdate_ = total_;
    lastDelta_ = Limited(delta);
    // With 1000 per second from the start the rate goes 0, 800, 960, 992. The division rounds
    // down.
    rate_ = Limited((rate_ + 4 * (delta * 1000 / millis)) / 5);
    // An equal rate doesn't count, so the time kept is that of the first peak.
    if (rate_ > maxRate_) {
        maxRate_ = rate_;
        maxTime_.SetNow();
    }
    return *this;
}

}  // namespace engine
