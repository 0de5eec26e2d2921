#include "common/packed_date.h"

#include "common/calendar.h"

namespace common {

namespace {

constexpr uint32_t kTimeBits = 0x7FF;

uint32_t PackDate(uint32_t year, uint32_t month, uint32_t day) {
    return year << 20 | month << 16 | day << 11;
}

int Year(PackedDateTime packed) { return packed >> 20; }
int Month(PackedDateTime packed) { return packed >> 16 & 0xF; }
int Day(PackedDateTime packed) { return packed >> 11 & 0x1F; }
int Hour(PackedDateTime packed) { return packed >> 6 & 0x1F; }
int Minute(PackedDateTime packed) { return packed & 0x3F; }

int32_t DayNumberOf(PackedDateTime packed) { return DayNumber(Year(packed), Month(packed), Day(packed)); }

PackedDateTime MoveDays(PackedDateTime packed, int days) {
    const CalendarTime date = DateOfDayNumber(DayNumberOf(packed) + days);
    return PackDate(date.year, date.month, date.day) | (packed & kTimeBits);
}

}  // namespace

bool SplitDate(int32_t date, uint16_t& year, uint16_t& month, uint16_t& day) {
    if (date <= 9999 || date >= 100000000) date = 0;
    year = static_cast<uint16_t>(date / 10000);
    month = static_cast<uint16_t>(date / 100 % 100);
    day = static_cast<uint16_t>(date % 100);
    return month >= 1 && month <= 12 && day >= 1 && day <= 31;
}

PackedDateTime PackDateTime(int32_t date, uint32_t time) {
    uint16_t year, month, day;
    const uint32_t datePart = SplitDate(date, year, month, day) ? PackDate(year, month, day) : 0;
    return datePart | time / 100 % 100 % 24 << 6 | time % 100 % 60;
}

int32_t PackedToDate(PackedDateTime packed) {
    return Year(packed) * 10000 + Month(packed) * 100 + Day(packed);
}

int32_t PackedToMonthDayTime(PackedDateTime packed) {
    return Month(packed) * 1000000 + Day(packed) * 10000 + Hour(packed) * 100 + Minute(packed);
}

int GetPackedWeekDay(PackedDateTime packed) { return WeekDay(DayNumberOf(packed)); }

PackedDateTime NextPackedDay(PackedDateTime packed) { return MoveDays(packed, 1); }

PackedDateTime PrevPackedDay(PackedDateTime packed) { return MoveDays(packed, -1); }

PackedDateTime GetPackedWeekEnd(PackedDateTime packed) {
    return MoveDays(packed, 6 - GetPackedWeekDay(packed));
}

bool IsSamePackedDay(PackedDateTime a, PackedDateTime b) { return ComparePackedDate(a, b) == 0; }

bool IsSamePackedWeek(PackedDateTime a, PackedDateTime b) {
    return IsSamePackedDay(GetPackedWeekEnd(a), GetPackedWeekEnd(b));
}

bool IsSamePackedMonth(PackedDateTime a, PackedDateTime b) { return a >> 16 == b >> 16; }

int ComparePackedDate(PackedDateTime a, PackedDateTime b) {
    return ComparePackedDateTime(a & ~kTimeBits, b & ~kTimeBits);
}

int ComparePackedDateTime(PackedDateTime a, PackedDateTime b) { return (a > b) - (a < b); }

}  // namespace common
