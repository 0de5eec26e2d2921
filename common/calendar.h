// The calendar in China time (UTC+8 all year), whatever the machine's time zone.
#pragma once

#include <cstdint>

namespace common {

constexpr int kMinuteMillis = 60'000;
constexpr int64_t kDaySeconds = 24 * 3600;

struct CalendarTime {
    int year = 1970;
    int month = 1;
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;

    constexpr int Date8() const { return year * 10000 + month * 100 + day; }
    constexpr int Time6() const { return hour * 10000 + minute * 100 + second; }
    constexpr int Hhmm() const { return hour * 100 + minute; }
    constexpr int MinuteOfDay() const { return hour * 60 + minute; }
    constexpr int SecondOfDay() const { return MinuteOfDay() * 60 + second; }
};

// From numbers like those of `Date8` and `Time6`, which are not checked.
constexpr CalendarTime CalendarTimeOf(int date8, int time6 = 0) {
    return {date8 / 10000, date8 / 100 % 100, date8 % 100, time6 / 10000, time6 / 100 % 100, time6 % 100};
}
constexpr int MinuteOfDay(int time6) { return CalendarTimeOf(0, time6).MinuteOfDay(); }
constexpr int SecondOfDay(int time6) { return CalendarTimeOf(0, time6).SecondOfDay(); }
// Of a number like that of `Time6`.
constexpr bool IsTimeOfDay(int time6) {
    return time6 >= 0 && time6 < 240000 && time6 / 100 % 100 < 60 && time6 % 100 < 60;
}

// 0 for a month outside 1 to 12.
int DaysInMonth(int year, int month);

// Days since 1970-01-01 and back. A month or day out of range carries over (month 13 is the next January).
int32_t DayNumber(int year, int month, int day);
inline int32_t DayNumber(const CalendarTime& date) { return DayNumber(date.year, date.month, date.day); }
CalendarTime DateOfDayNumber(int32_t days);
// 0 Sunday to 6 Saturday.
int WeekDay(int32_t dayNumber);

// Seconds since 1970-01-01 00:00:00 UTC. Fields out of range carry over.
int64_t SecondsOf(const CalendarTime& time);
// Seconds since 1970 in 32 bits; -1 for a time before 1970 and for one that they do not reach.
int32_t Seconds32Of(const CalendarTime& time);
CalendarTime TimeOfSeconds(int64_t seconds);

}  // namespace common
