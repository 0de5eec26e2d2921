#include "v5source/store/market_opening.h"

#include "PublicLibrary/EngineLib/UnitCode/ini_file.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "v5source/settings/exchange_hours.h"

namespace v5 {

using common::DriverMarketInfo;
using common::TradingPeriodRecord;
using engine::MIniFile;

namespace {

constexpr char kPeriodFile[] = "TypePeriod.ini";
constexpr char kPeriodSource[] = "交易时段分类数据初始化";

// Today, or the last trading day before it. YYYYMMDD
uint32_t FindMarketDate(const common::CalendarTime& now, const MHolidayList& holidays,
                        const driverdata::DriverHost& host) {
    constexpr int kMostDaysBack = 365;
    const int32_t today = common::DayNumber(now.year, now.month, now.day);
    const auto dateBefore = [&](int days) {
        return static_cast<uint32_t>(common::DateOfDayNumber(today - days).Date8());
    };
    int days = 0;
    while (days < kMostDaysBack && holidays.IsHoliday(dateBefore(days))) ++days;
    // The log has this under a name of its own.
    if (days > 0)
        host.Log(common::kDriverInfo, "sendarin", "节假日初始化，本机日期:%d,市场日期:%u", now.Date8(),
                 dateBefore(days));
    return dateBefore(days);
}

// False, which is logged, when the section is incomplete.
bool ReadPeriods(const MIniFile& file, const std::string& section, const driverdata::DriverHost& host,
                 TradingPeriodRecord& record) {
    const auto refuse = [&](const char* reason) {
        host.Log(common::kDriverWarning, kPeriodSource, "%s的%s,请检查配置文件%s", section.c_str(), reason,
                 kPeriodFile);
        return false;
    };
    const engine::MString name = file.ReadString(section, "Type_Name", "");
    if (name.IsEmpty()) return refuse("Type_Name值为空");
    record.changeDate = file.ReadInteger(section, "ChangeDate", 0);
    if (record.changeDate <= 0) return refuse("ChangeDate值小于或者等于0");
    const int count = file.ReadInteger(section, "Periods_Count", 0);
    if (count < 0 || count > common::TradingPeriods::kMaximum) return refuse("Periods_Count值无效");

    common::SetText(record.typeName, common::Cut(name, sizeof(record.typeName)));
    record.periodCount = static_cast<uint16_t>(count);
    const auto readMinute = [&](const std::string& key) {
        return common::HhmmToMinutes(file.ReadInteger(section, key, 0));
    };
    for (int i = 0; i < count; ++i)
        record.periods[i] = {readMinute(common::Format("Period%d_start", i + 1)),
                             readMinute(common::Format("Period%d_end", i + 1))};
    return true;
}

// With the periods that hold until then.
void AddPeriods(TradingPeriodRecord record, const driverdata::DriverHost& host, DayTables& day) {
    const std::string name(common::FieldText({record.typeName, sizeof(record.typeName)}));
    const int number = day.categories.Find(name);
    if (number < 0) {
        host.Log(common::kDriverWarning, kPeriodSource, "在市场分类中未找到类型:%s", name.c_str());
        return;
    }
    host.Log(common::kDriverInfo, kPeriodSource, "在市场分类中找到类型:%s", name.c_str());
    record.type = static_cast<uint8_t>(number);

    const DriverMarketInfo market = day.market.GetBlock();
    TradingPeriodRecord present = record;
    present.changeDate = 0;
    present.periodCount = market.periodCount;
    std::ranges::copy(market.periods, present.periods);
    if (!day.typePeriods.Append(std::array{present, record}))
        host.Log(common::kDriverWarning, kPeriodSource, "交易时段已满,忽略类型:%s", name.c_str());
}

}  // namespace

void OpenMarket(const MOptionIO& options, const MHolidayList& holidays, const driverdata::DriverHost& host,
                DayTables& day) {
    const common::CalendarTime now = platform::WallTime();
    const int end = Time6(options.endTime);
    day.categories = Categories::Read(options, host);
    DriverMarketInfo info{};
    info.market = common::kShenzhenL1Market;
    info.date = FindMarketDate(now, holidays, host);
    const bool isToday = info.date == static_cast<uint32_t>(now.Date8());
    info.time = static_cast<uint32_t>(isToday ? std::min(now.Time6(), end) : end);
    info.typeCount = static_cast<uint8_t>(day.categories.GetList().size());
    for (const DayWindow period : {kMorning, kAfternoon})
        info.periods[info.periodCount++] = {common::HhmmToMinutes(period.start),
                                            common::HhmmToMinutes(period.end)};
    info.timeZone = 8;
    day.market.Set(info, day.categories.GetList());
}

bool LoadTypePeriods(const driverdata::DriverHost& host, DayTables& day) {
    const std::string path = std::string("./") + kPeriodFile;
    MIniFile file;
    const engine::Result result = file.Open(path, engine::IniSyntaxLine);
    if (engine::Failed(result)) {
        host.Log(common::kDriverError, kPeriodSource,
                 result == platform::kNotFound ? "交易时段分类数据文件[%s]不存在"
                                               : "打开交易时段分类数据文件[%s]错误",
                 kPeriodFile);
        return false;
    }
    const int count = file.ReadInteger("SZTypePeriodNum", "TypePeriodCount", 0);
    if (count < 1) host.Log(common::kDriverWarning, kPeriodSource, "交易时段分类为[%d]", count);
    for (int i = 0; i < count; ++i) {
        TradingPeriodRecord record{};
        if (ReadPeriods(file, "SZTypePeriodIdx" + std::to_string(i), host, record))
            AddPeriods(record, host, day);
    }
    return true;
}

}  // namespace v5
