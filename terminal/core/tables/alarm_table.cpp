#include "terminal/core/tables/alarm_table.h"

#include <algorithm>

#include "platform/files.h"
#include "platform/report.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/base/user_files_lock.h"

namespace terminal {

using common::AlarmCondition;

namespace {

void ReportFailure(const std::string& what, platform::Result result) {
    platform::Report(platform::Severity::kError, what + platform::ErrorText(result));
}

}  // namespace

void AlarmTable::Load() {
    Read();
    TellPlaces();
}

bool AlarmTable::Read() {
    std::string content;
    const platform::Result result =
        platform::ReadFile(BuildSystemFilePath(SystemFile::kAlarms, session_.user), content);
    if (result == platform::kNotFound) return true;
    if (platform::Failed(result)) {
        ReportFailure("报警条件无法读取: ", result);
        return false;
    }
    hasFile_ = true;
    conditions_.resize(std::min(content.size() / sizeof(AlarmCondition), kMostConditions));
    const common::MutableBytes bytes = common::MutableArrayBytes(conditions_);
    std::copy_n(content.begin(), bytes.size(), bytes.begin());
    for (const Change& change : unsaved_) Make(change);
    return true;
}

std::optional<StockRef> AlarmTable::FindStockOf(const AlarmCondition& condition) const {
    const std::string_view code = CodeIn(condition.code);
    return condition.market == AlarmCondition::kAnyMarket
               ? tables_.FindStockInAnyMarket(code)
               : tables_.FindSecurityByCode(condition.market, code);
}

bool AlarmTable::Put(const AlarmCondition& condition, const std::optional<AlarmCondition>& former) {
    MakeAndSave({former, condition});
    return std::ranges::find(conditions_, condition) != conditions_.end();
}

void AlarmTable::Delete(const AlarmCondition& condition) { MakeAndSave({condition, {}}); }

void AlarmTable::Make(const Change& change) {
    auto place = change.former ? std::ranges::find(conditions_, *change.former) : conditions_.end();
    if (place != conditions_.end()) place = conditions_.erase(place);
    // The server may have taken the file though its answer was lost.
    const bool isNew =
        change.condition && std::ranges::find(conditions_, *change.condition) == conditions_.end();
    if (isNew && conditions_.size() < kMostConditions) conditions_.insert(place, *change.condition);
}

void AlarmTable::MakeAndSave(const Change& change) {
    const UserFilesLock lock(session_.user);
    const bool isRead = Read();
    Make(change);
    unsaved_.push_back(change);
    TellPlaces();
    if (isRead) Save();
}

void AlarmTable::Save() {
    if (session_.user.IsGuest()) return;
    const std::string path = BuildSystemFilePath(SystemFile::kAlarms, session_.user);
    if (!hasFile_) platform::CreateFolders(platform::FolderPart(path));
    const platform::Result result =
        platform::ReplaceFile(path, common::TextOf(common::ArrayBytes(conditions_)));
    if (platform::Failed(result)) return ReportFailure("报警条件未能保存: ", result);
    hasFile_ = true;
    unsaved_.clear();
}

void AlarmTable::TellPlaces() {
    for (int market = 0; market < kMarketCount; ++market)
        for (QuoteSlot& slot : tables_.ChangeStocks(market)) slot.alarmIndex = QuoteSlot::kNone;
    for (int16_t i = 0; i < std::ssize(conditions_); ++i)
        if (const auto stock = FindStockOf(conditions_[i])) tables_.ChangeSlot(*stock)->alarmIndex = i;
}

}  // namespace terminal
