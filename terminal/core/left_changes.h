// What a user changed while his folder was away, once his run of the terminal has ended. It goes into his
// next run, as if it had been changed there. While others use the terminal, it is saved from here.
#pragma once

#include "terminal/core/config/user_settings.h"
#include "terminal/core/tables/alarm_table.h"
#include "terminal/core/tables/custom_lists.h"

namespace terminal {

struct Terminal;

struct UserChanges {
    bool IsEmpty() const { return settings.parts.empty() && lists.empty() && alarms.empty(); }

    User user;
    UserSettings::Changes settings;
    std::vector<CustomLists::OwnChange> lists;
    std::vector<AlarmTable::Change> alarms;
};
// One for each user.
using LeftChanges = std::vector<UserChanges>;

// For the user who has logged in, before anything of his is read.
void TakeLeftChanges(Terminal& terminal);
// All that the run leaves for the next one.
LeftChanges ChangesLeftBy(Terminal& terminal);
// Keeps those that still can't be saved.
void SaveLeftChanges(LeftChanges& left);

}  // namespace terminal
