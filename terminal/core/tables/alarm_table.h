// The user's price alarms, in "ALARM.DAT". Every quote slot has the place of its last condition among them,
// or none. Each change is made in what the file has by then, since the user may work at another terminal too.
#pragma once

#include <optional>
#include <vector>

#include "terminal/core/base/session.h"
#include "terminal/core/base/user_files_lock.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

class AlarmTable {
public:
    static constexpr size_t kMostConditions = 200;
    // A new condition has no former one, a deleted one nothing else.
    struct Change {
        std::optional<common::AlarmCondition> former;
        std::optional<common::AlarmCondition> condition;
    };

    AlarmTable(const Session& session, QuoteTables& tables) : session_(session), tables_(tables) {}

    // Reads the file anew. What was read before stays when it can't be found or read.
    void Load();
    const std::vector<common::AlarmCondition>& Conditions() const { return conditions_; }
    std::optional<StockRef> FindStockOf(const common::AlarmCondition& condition) const;

    // Both save at once. A condition goes to the place of the former one, or to the end when there is none.
    // False when there is no room for it.
    bool Put(const common::AlarmCondition& condition,
             const std::optional<common::AlarmCondition>& former = {});
    void Delete(const common::AlarmCondition& condition);
    // A guest's hold for this run only. Else the file couldn't be written, which was reported: SaveAgain does
    // it later.
    bool HasUnsavedChanges() const { return !unsaved_.empty(); }
    bool HasChangesToSave() const { return HasUnsavedChanges() && !session_.user.IsGuest(); }
    void SaveAgain();
    const std::vector<Change>& UnsavedChanges() const { return unsaved_; }
    // Those of an earlier run, before anything is read.
    void TakeUnsavedChanges(std::vector<Change> changes) {
        unsaved_ = std::move(changes);
        for (const Change& change : unsaved_) Make(change);
    }

private:
    void Make(const Change& change);
    void MakeAndSave(const Change& change);
    // With the unsaved changes. After a failure the file must not be written over, unless it is missing.
    platform::Result Read();
    platform::Result Save(const UserFilesLock& lock);
    // Behind Read, which gave the result.
    void SaveChanges(const UserFilesLock& lock, platform::Result read);
    void TellPlaces();

    const Session& session_;
    QuoteTables& tables_;
    std::vector<common::AlarmCondition> conditions_;
    std::vector<Change> unsaved_;
};

}  // namespace terminal
