#include "terminal/core/base/dates.h"

#include <algorithm>

#include "common/calendar.h"
#include "common/text.h"

namespace terminal {
namespace {

constexpr int kFirstYear = 1990;
constexpr int kCommonYear = 2001;
constexpr int kBondYearDays = 365;

std::optional<int32_t> ValidDayNumber(int32_t date) {
    uint16_t year, month, day;
    if (!common::SplitDate(date, year, month, day)) return {};
    if (year < kFirstYear || day > common::DaysInMonth(year, month)) return {};
    return common::DayNumber(year, month, day);
}

std::optional<int> BondDayNumber(common::PackedDateTime packed) {
    uint16_t year, month, day;
    if (!common::SplitDate(common::PackedToDate(packed), year, month, day)) return {};
    if (month == 2 && day == 29) day = 28;
    if (day > common::DaysInMonth(kCommonYear, month)) return {};
    return year * kBondYearDays + common::DayNumber(kCommonYear, month, day);
}

}  // namespace

bool IsValidDate(int32_t date) { return ValidDayNumber(date).has_value(); }

int32_t DaysBack(int32_t date, int32_t days) {
    const auto number = ValidDayNumber(date);
    if (!number) return 0;
    const int32_t earliest = common::DayNumber(kFirstYear, 1, 1);
    return common::DateOfDayNumber(std::max(*number - std::max(days, 0), earliest)).Date8();
}

std::string FormatDate(int32_t date) {
    return date < 10000 || date > 99999999 ? "" : common::Format("%08d", date);
}

std::string FormatTime(int32_t time) {
    if (time < 10000 || time > 999999) return {};
    return common::Format("%02d:%02d:%02d", time / 10000, time / 100 % 100, time % 100);
}

std::optional<int> DateToDayCount(common::PackedDateTime from, common::PackedDateTime to) {
    const auto first = BondDayNumber(from);
    const auto last = BondDayNumber(to);
    if (!first || !last || common::ComparePackedDate(from, to) > 0) return {};
    return *last - *first;
}

}  // namespace terminal
