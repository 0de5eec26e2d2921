#include "terminal/core/tables/alarm_table.h"

#include <algorithm>

#include "platform/files.h"
#include "platform/report.h"
#include "terminal/core/base/fields.h"

namespace terminal {

using common::AlarmCondition;

namespace {

void ReportFailure(const std::string& what, platform::Result result) {
    platform::Report(platform::Severity::kError, what + platform::ErrorText(result));
}

}  // namespace

void AlarmTable::Load() {
    if (!hasUnsavedChanges_) Read();
    TellPlaces();
}

void AlarmTable::Read() {
    std::string content;
    const platform::Result result =
        platform::ReadFile(BuildSystemFilePath(SystemFile::kAlarms, session_.user), content);
    if (platform::Failed(result) && result != platform::kNotFound)
        return ReportFailure("报警条件无法读取: ", result);
    isFileKnown_ = true;
    conditions_.resize(std::min(content.size() / sizeof(AlarmCondition), kMostConditions));
    const common::MutableBytes bytes = common::MutableArrayBytes(conditions_);
    std::copy_n(content.begin(), bytes.size(), bytes.begin());
}

std::optional<StockRef> AlarmTable::FindStockOf(const AlarmCondition& condition) const {
    const std::string_view code = CodeIn(condition.code);
    return condition.market == AlarmCondition::kAnyMarket
               ? tables_.FindStockInAnyMarket(code)
               : tables_.FindSecurityByCode(condition.market, code);
}

void AlarmTable::Put(const AlarmCondition& condition, const std::optional<AlarmCondition>& former) {
    const auto place = former ? std::ranges::find(conditions_, *former) : conditions_.end();
    if (place != conditions_.end())
        *place = condition;
    else if (conditions_.size() < kMostConditions)
        conditions_.push_back(condition);
    Save();
}

void AlarmTable::Delete(const AlarmCondition& condition) {
    const auto place = std::ranges::find(conditions_, condition);
    if (place == conditions_.end()) return;
    conditions_.erase(place);
    Save();
}

void AlarmTable::Save() {
    TellPlaces();
    hasUnsavedChanges_ = true;
    if (session_.user.IsGuest() || !isFileKnown_) return;
    const std::string path = BuildSystemFilePath(SystemFile::kAlarms, session_.user);
    platform::CreateFolders(platform::FolderPart(path));
    const platform::Result result =
        platform::ReplaceFile(path, common::TextOf(common::ArrayBytes(conditions_)));
    hasUnsavedChanges_ = platform::Failed(result);
    if (hasUnsavedChanges_) ReportFailure("报警条件未能保存: ", result);
}

void AlarmTable::TellPlaces() {
    for (int market = 0; market < kMarketCount; ++market)
        for (QuoteSlot& slot : tables_.ChangeStocks(market)) slot.alarmIndex = QuoteSlot::kNone;
    for (int16_t i = 0; i < std::ssize(conditions_); ++i)
        if (const auto stock = FindStockOf(conditions_[i])) tables_.ChangeSlot(*stock)->alarmIndex = i;
}

}  // namespace terminal
