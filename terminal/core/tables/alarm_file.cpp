#include "terminal/core/tables/alarm_file.h"

#include "terminal/core/base/fields.h"
#include "terminal/core/base/record_file.h"

namespace terminal {

using common::AlarmCondition;

namespace {

std::vector<AlarmCondition> ReadAlarms(const User& user) {
    const auto file = RecordFile::Open(BuildSystemFilePath(SystemFile::kAlarms, user));
    if (!file) return {};
    return file->ReadRecords<AlarmCondition>(0,
                                             std::min(file->Length() / sizeof(AlarmCondition), kMostAlarms));
}

std::optional<StockRef> FindStockOf(const AlarmCondition& alarm, const QuoteTables& tables) {
    const std::string_view code = CodeIn(alarm.code);
    return alarm.market == AlarmCondition::kAnyMarket ? tables.FindStockInAnyMarket(code)
                                                      : tables.FindSecurityByCode(alarm.market, code);
}

}  // namespace

std::vector<AlarmCondition> LoadAlarms(const User& user, QuoteTables& tables) {
    for (int market = 0; market < kMarketCount; ++market)
        for (QuoteSlot& slot : tables.ChangeStocks(market)) slot.alarmIndex = QuoteSlot::kNone;
    std::vector<AlarmCondition> alarms = ReadAlarms(user);
    for (int16_t i = 0; i < std::ssize(alarms); ++i)
        if (const auto stock = FindStockOf(alarms[i], tables)) tables.ChangeSlot(*stock)->alarmIndex = i;
    return alarms;
}

bool SaveAlarms(const User& user, std::span<const AlarmCondition> alarms) {
    if (user.IsGuest()) return true;
    return !platform::Failed(platform::ReplaceFile(BuildSystemFilePath(SystemFile::kAlarms, user),
                                                   common::TextOf(common::ArrayBytes(alarms))));
}

}  // namespace terminal
