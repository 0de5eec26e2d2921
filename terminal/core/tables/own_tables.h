// The user's own lists and alarms, which are read together: at the start, and again while some are missing or
// have changes that couldn't be saved.
#pragma once

#include "terminal/core/tables/alarm_table.h"
#include "terminal/core/tables/custom_lists.h"

namespace terminal {

class OwnTables {
public:
    OwnTables(CustomLists& lists, AlarmTable& alarms) : lists_(lists), alarms_(alarms) {}

    // Saves such changes too.
    void Load();
    // Some couldn't be read the last time.
    bool AreIncomplete() const { return areIncomplete_; }
    bool HaveChangesToSave() const { return lists_.HasChangesToSave() || alarms_.HasChangesToSave(); }

private:
    CustomLists& lists_;
    AlarmTable& alarms_;
    bool areIncomplete_ = false;
};

}  // namespace terminal
