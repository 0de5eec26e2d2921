#include "v5source/settings/holidays.h"

#include <array>

#include "PublicLibrary/EngineLib/UnitCode/ini_file.h"
#include "common/text.h"
#include "platform/clock.h"

namespace v5 {

using common::CalendarTime;
using common::Format;
using engine::MLocalSection;

namespace {

constexpr size_t kDaysOffered = 10;

int32_t DayNumberOf(uint32_t date) {
    return common::DayNumber(common::CalendarTimeOf(static_cast<int>(date)));
}

bool IsWeekend(uint32_t date) {
    constexpr int kSunday = 0, kSaturday = 6;
    const int weekDay = common::WeekDay(DayNumberOf(date));
    return weekDay == kSunday || weekDay == kSaturday;
}

uint32_t Today() { return static_cast<uint32_t>(platform::WallTime().Date8()); }

// A section is a year, with the days of each month behind its number.
void AddYear(const engine::MIniFile& file, const std::string& year, std::set<uint32_t>& days) {
    for (int month = 1; month <= 12; ++month) {
        const auto monthStart = static_cast<uint32_t>((common::ParseInt(year) * 100 + month) * 100);
        const engine::MString listed =
            file.ReadString(year, Format("%02d", month), file.ReadString(year, Format("%d", month), ""));
        for (const std::string_view day : common::Split(listed, ','))
            days.insert(monthStart + static_cast<uint32_t>(common::ParseInt(day)));
    }
}

}  // namespace

void MHolidayList::Reload() {
    const CalendarTime now = platform::WallTime();
    const auto today = static_cast<uint32_t>(now.Date8());
    const bool isFirst = lastReload_ == 0;
    const bool isWorkingTime = now.Hhmm() >= options_.startTime && now.Hhmm() <= options_.endTime &&
                               (options_.testFlag || !IsWeekend(today));
    if (lastReload_ == today || !(isFirst || isWorkingTime)) return;

    lastReload_ = today;
    if (!Load()) {
        host_.Log(common::kDriverWarning, kDriverName, "加载节假日文件出错，请检查配置和文件是否存在");
        return;
    }
    const bool isHoliday = IsHoliday(today);
    if (isFirst || !isHoliday) host_.Log(common::kDriverInfo, kDriverName, "加载节假日文件成功!");
    if (isHoliday) host_.Log(common::kDriverInfo, kDriverName, "本机日期为：%u，为节假日!", today);
}

bool MHolidayList::Load() {
    engine::MIniFile file;
    if (engine::Failed(file.Open(options_.holidayFile, engine::IniSyntaxLine))) return false;
    const int thisYear = platform::WallTime().year;
    std::set<uint32_t> days;
    for (int i = 0; i < file.GetSectionCount(); ++i) {
        const std::string name(std::string_view(file.GetSectionName(i)));
        // Late in December the next year's first days matter too.
        if (name != std::to_string(thisYear) && name != std::to_string(thisYear + 1)) continue;
        host_.Log(common::kDriverInfo, kDriverName, "使用%s节假日", name.c_str());
        AddYear(file, name, days);
    }
    const MLocalSection hold(&section_);
    days_ = std::move(days);
    return true;
}

bool MHolidayList::IsTodayHoliday() const { return IsHoliday(Today()); }

bool MHolidayList::IsClosed(uint32_t date) const {
    if (IsWeekend(date)) return true;
    const MLocalSection hold(&section_);
    return days_.contains(date);
}

size_t MHolidayList::GetCount() const { return kDaysOffered; }

size_t MHolidayList::CopyRecords(size_t first, common::MutableBytes out) const {
    const int32_t today = DayNumberOf(Today());
    std::array<common::HolidayRecord, kDaysOffered> records;
    for (size_t i = 0; i < kDaysOffered; ++i) {
        const CalendarTime day = common::DateOfDayNumber(today + static_cast<int32_t>(i));
        records[i].date = static_cast<uint32_t>(day.Date8());
        records[i].isHoliday = IsClosed(records[i].date);
    }
    first = std::min(first, kDaysOffered);
    const size_t count = std::min(out.size() / sizeof(records[0]), kDaysOffered - first);
    std::ranges::copy(common::ArrayBytes(std::span(records).subspan(first, count)), out.begin());
    return count;
}

}  // namespace v5
