#include "common/calendar.h"

#include <chrono>
#include <limits>

namespace common {

namespace {

constexpr int64_t kChinaSeconds = 8 * 3600;
constexpr int64_t kDaysBefore1970 = 719162;  // since 0001-01-01

// The largest multiple of the unit that is not above the value.
int64_t FloorDivide(int64_t value, int64_t unit) { return value / unit - (value % unit < 0 ? 1 : 0); }

int64_t DaysSince1970(int64_t year, int month, int64_t day) {
    static constexpr int kDaysBeforeMonth[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    const int64_t yearsCarried = FloorDivide(int64_t{month} - 1, 12);
    const int64_t monthIndex = month - 1 - yearsCarried * 12;
    year += yearsCarried;
    // The leap day of this year counts once February is over.
    const int64_t februaries = monthIndex > 1 ? year : year - 1;
    const int64_t leapDays =
        FloorDivide(februaries, 4) - FloorDivide(februaries, 100) + FloorDivide(februaries, 400);
    return (year - 1) * 365 + leapDays + kDaysBeforeMonth[monthIndex] + day - 1 - kDaysBefore1970;
}

}  // namespace

bool IsLeapYear(int year) { return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0; }

int DaysInMonth(int year, int month) {
    static constexpr int kDays[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    if (month < 1 || month > 12) return 0;
    return month == 2 && IsLeapYear(year) ? 29 : kDays[month - 1];
}

int32_t DayNumber(int year, int month, int day) {
    return static_cast<int32_t>(DaysSince1970(year, month, day));
}

CalendarTime DateOfDayNumber(int32_t days) {
    const std::chrono::year_month_day date{std::chrono::sys_days{std::chrono::days{days}}};
    return {.year = static_cast<int>(date.year()),
            .month = static_cast<int>(static_cast<unsigned>(date.month())),
            .day = static_cast<int>(static_cast<unsigned>(date.day()))};
}

int WeekDay(int32_t dayNumber) {
    const int64_t sinceSunday = int64_t{dayNumber} + 4;  // 1970-01-01 was a Thursday
    return static_cast<int>(sinceSunday - FloorDivide(sinceSunday, 7) * 7);
}

int64_t SecondsOf(const CalendarTime& time) {
    const int64_t days = DaysSince1970(time.year, time.month, time.day);
    return days * kDaySeconds + int64_t{time.hour} * 3600 + int64_t{time.minute} * 60 + time.second -
           kChinaSeconds;
}

int32_t Seconds32Of(const CalendarTime& time) {
    const int64_t seconds = SecondsOf(time);
    return seconds < 0 || seconds > std::numeric_limits<int32_t>::max() ? -1 : static_cast<int32_t>(seconds);
}

CalendarTime TimeOfSeconds(int64_t seconds) {
    seconds += kChinaSeconds;
    const int64_t days = FloorDivide(seconds, kDaySeconds);
    const int secondOfDay = static_cast<int>(seconds - days * kDaySeconds);
    CalendarTime time = DateOfDayNumber(static_cast<int32_t>(days));
    time.hour = secondOfDay / 3600;
    time.minute = secondOfDay / 60 % 60;
    time.second = secondOfDay % 60;
    return time;
}

}  // namespace common
