// The user's price alarms, in "ALARM.DAT". Every quote slot has the place of its last condition among them,
// or none.
#pragma once

#include <optional>
#include <vector>

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

class AlarmTable {
public:
    static constexpr size_t kMostConditions = 200;

    AlarmTable(const Session& session, QuoteTables& tables) : session_(session), tables_(tables) {}

    // Reads the file anew, since the user may work at another terminal too; not while a change is missing in
    // it.
    void Load();
    const std::vector<common::AlarmCondition>& Conditions() const { return conditions_; }
    std::optional<StockRef> FindStockOf(const common::AlarmCondition& condition) const;

    // Both save at once. A condition goes to the place of the former one, or to the end when there is none.
    void Put(const common::AlarmCondition& condition,
             const std::optional<common::AlarmCondition>& former = {});
    void Delete(const common::AlarmCondition& condition);
    // The last change holds for this run only: the user is a guest, or the file couldn't be written, which
    // was reported.
    bool HasUnsavedChanges() const { return hasUnsavedChanges_; }

private:
    void Read();
    void Save();
    void TellPlaces();

    const Session& session_;
    QuoteTables& tables_;
    std::vector<common::AlarmCondition> conditions_;
    // A file that couldn't be read must not be written over.
    bool isFileKnown_ = false;
    bool hasUnsavedChanges_ = false;
};

}  // namespace terminal
