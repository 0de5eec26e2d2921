#include "terminal/core/tables/alarm_table.h"

#include <algorithm>

#include "platform/report.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/base/own_files.h"

namespace terminal {

using common::AlarmCondition;

void AlarmTable::Load() {
    Read();
    TellPlaces();
}

platform::Result AlarmTable::Read() {
    std::string content;
    const platform::Result result =
        ReadOwnFile(session_.user, BuildSystemFilePath(SystemFile::kAlarms, session_.user), content);
    if (platform::Failed(result)) return result;
    conditions_.resize(std::min(content.size() / sizeof(AlarmCondition), kMostConditions));
    const common::MutableBytes bytes = common::MutableArrayBytes(conditions_);
    std::copy_n(content.begin(), bytes.size(), bytes.begin());
    for (const Change& change : unsaved_) Make(change);
    return result;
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
    const platform::Result read = Read();
    Make(change);
    unsaved_.push_back(change);
    TellPlaces();
    SaveChanges(lock, read);
}

void AlarmTable::SaveAgain() {
    if (!HasChangesToSave()) return;
    const UserFilesLock lock(session_.user);
    const platform::Result read = Read();
    TellPlaces();
    SaveChanges(lock, read);
}

void AlarmTable::SaveChanges(const UserFilesLock& lock, platform::Result read) {
    if (session_.user.IsGuest()) return;
    const platform::Result result = platform::Failed(read) && read != platform::kNotFound ? read : Save(lock);
    if (platform::Failed(result))
        platform::Report(platform::Severity::kError, "报警条件未能保存: " + platform::ErrorText(result));
}

platform::Result AlarmTable::Save(const UserFilesLock& lock) {
    const platform::Result result =
        ReplaceOwnFile(lock, session_.user, BuildSystemFilePath(SystemFile::kAlarms, session_.user),
                       common::TextOf(common::ArrayBytes(conditions_)));
    if (!platform::Failed(result)) unsaved_.clear();
    return result;
}

void AlarmTable::TellPlaces() {
    for (int market = 0; market < kMarketCount; ++market)
        for (QuoteSlot& slot : tables_.ChangeStocks(market)) slot.alarmIndex = QuoteSlot::kNone;
    for (int16_t i = 0; i < std::ssize(conditions_); ++i)
        if (const auto stock = FindStockOf(conditions_[i])) tables_.ChangeSlot(*stock)->alarmIndex = i;
}

}  // namespace terminal
