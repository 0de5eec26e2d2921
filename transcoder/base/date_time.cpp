#include "transcoder/base/date_time.h"

#include <cstdio>

#include "platform/clock.h"

namespace transcoder {

namespace {

constexpr const char* kInvalidText = "无效时间日期";

MString ElapsedText(uint32_t seconds) {
    MString text;
    text.Format("%u:%u:%u", seconds / 3600, seconds / 60 % 60, seconds % 60);
    return text;
}

}  // namespace

MDateTime::MDateTime(uint16_t year, uint16_t month, uint16_t day, uint16_t hour, uint16_t minute,
                     uint16_t second)
    : seconds_(common::Seconds32Of({year, month, day, hour, minute, second})) {}

MDateTime::MDateTime(uint32_t date, uint32_t time)
    : seconds_(common::Seconds32Of(common::CalendarTimeOf(static_cast<int>(date), static_cast<int>(time)))) {}

MDateTime MDateTime::FromDate(uint16_t year, uint16_t month, uint16_t day) {
    return MDateTime(year, month, day, 0, 0, 0);
}

MDateTime MDateTime::FromTime(uint16_t hour, uint16_t minute, uint16_t second) {
    return MDateTime(1970, 1, 1, hour, minute, second);
}

MDateTime MDateTime::Now() { return MDateTime(static_cast<int32_t>(platform::WallSeconds())); }

int32_t MDateTime::SetNow() {
    *this = Now();
    return seconds_;
}

int32_t MDateTime::SecondsSince() const { return (Now() - *this).seconds_; }

int32_t MDateTime::ParseDateTime(const char* text) {
    common::CalendarTime time{0, 0, 0, 0, 0, 0};
    std::sscanf(text, "%d-%d-%d %d:%d:%d", &time.year, &time.month, &time.day, &time.hour, &time.minute,
                &time.second);
    seconds_ = common::Seconds32Of(time);
    return seconds_;
}

MString MDateTime::FormatDate() const {
    if (seconds_ < 0) return kInvalidText;
    const common::CalendarTime time = common::TimeOfSeconds(seconds_);
    MString text;
    text.Format("%d-%d-%d", time.year, time.month, time.day);
    return text;
}

MString MDateTime::FormatTime() const {
    if (seconds_ < 0) return kInvalidText;
    const common::CalendarTime time = common::TimeOfSeconds(seconds_);
    MString text;
    text.Format("%d:%d:%d", time.hour, time.minute, time.second);
    return text;
}

MString MDateTime::FormatDateTime() const {
    if (seconds_ < 0) return kInvalidText;
    const common::CalendarTime time = common::TimeOfSeconds(seconds_);
    MString text;
    text.Format("%04d-%02d-%02d %02d:%02d:%02d", time.year, time.month, time.day, time.hour, time.minute,
                time.second);
    return text;
}

MString MDateTime::FormatElapsed() const { return ElapsedText(static_cast<uint32_t>(SecondsSince())); }

int32_t MDateTime::GetDate8() const { return seconds_ < 0 ? 0 : common::TimeOfSeconds(seconds_).Date8(); }

int32_t MDateTime::GetTime6() const { return seconds_ < 0 ? 0 : common::TimeOfSeconds(seconds_).Time6(); }

int32_t MDateTime::GetMinuteOfDay() const {
    return seconds_ < 0 ? 0 : common::TimeOfSeconds(seconds_).MinuteOfDay();
}

Result MDateTime::GetWeekDay() const {
    if (seconds_ < 0) return kInvalidTime;
    const common::CalendarTime date = common::TimeOfSeconds(seconds_);
    return common::WeekDay(common::DayNumber(date.year, date.month, date.day));
}

Result MDateTime::GetYearDay() const {
    if (seconds_ < 0) return kInvalidTime;
    const common::CalendarTime date = common::TimeOfSeconds(seconds_);
    return common::DayNumber(date.year, date.month, date.day) - common::DayNumber(date.year, 1, 1);
}

void MDateTime::DecodeDate(uint16_t& year, uint16_t& month, uint16_t& day) const {
    const common::CalendarTime date = common::CalendarTimeOf(GetDate8());
    year = static_cast<uint16_t>(date.year);
    month = static_cast<uint16_t>(date.month);
    day = static_cast<uint16_t>(date.day);
}

void MDateTime::DecodeTime(uint16_t& hour, uint16_t& minute, uint16_t& second) const {
    const common::CalendarTime time = common::CalendarTimeOf(0, GetTime6());
    hour = static_cast<uint16_t>(time.hour);
    minute = static_cast<uint16_t>(time.minute);
    second = static_cast<uint16_t>(time.second);
}

MDateTime& MDateTime::operator+=(int32_t seconds) { return *this = *this + seconds; }

uint32_t MCounter::Start() { return start_ = GetTickCount(); }

MString MCounter::FormatElapsed() const { return ElapsedText(GetElapsed() / 1000); }

uint32_t MCounter::GetTickCount() { return static_cast<uint32_t>(platform::TickMillis()); }

}  // namespace transcoder
