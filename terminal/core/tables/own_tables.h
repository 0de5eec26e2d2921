// The user's own lists and alarms, which are read together: at the start, and again while some couldn't be
// read or when changes were saved late.
#pragma once

#include "terminal/core/tables/alarm_table.h"
#include "terminal/core/tables/custom_lists.h"

namespace terminal {

class OwnTables {
public:
    OwnTables(CustomLists& lists, AlarmTable& alarms) : lists_(lists), alarms_(alarms) {}

    void Load();
    // Some couldn't be read the last time.
    bool AreIncomplete() const { return areIncomplete_; }
    bool HaveNews() const { return lists_.HasNews() || alarms_.HasNews(); }

private:
    CustomLists& lists_;
    AlarmTable& alarms_;
    bool areIncomplete_ = false;
};

}  // namespace terminal
