#include "terminal/core/left_changes.h"

#include "common/text.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

UserChanges UnsavedChanges(const User& user, const UserSettings& settings, const CustomLists& lists,
                           const AlarmTable& alarms) {
    // A guest's hold for his run only. Nobody's rights or keys are kept.
    if (user.IsGuest()) return {};
    return {{.mode = user.mode, .name = user.name, .folder = user.folder, .hasFolder = user.hasFolder},
            settings.UnsavedChanges(),
            lists.UnsavedChanges(),
            alarms.UnsavedChanges()};
}

void GiveChanges(const UserChanges& changes, UserSettings& settings, CustomLists& lists, AlarmTable& alarms) {
    settings.TakeUnsavedChanges(changes.settings);
    lists.TakeUnsavedChanges(changes.lists);
    alarms.TakeUnsavedChanges(changes.alarms);
}

bool HaveSameFiles(const User& a, const User& b) {
    return common::EqualNoCase(UserPath(a, ""), UserPath(b, ""));
}

}  // namespace

void TakeLeftChanges(Terminal& terminal) {
    std::erase_if(terminal.leftChanges, [&](const UserChanges& changes) {
        if (!HaveSameFiles(changes.user, terminal.session.user)) return false;
        GiveChanges(changes, terminal.settings, terminal.customLists, terminal.alarms);
        return true;
    });
}

LeftChanges ChangesLeftBy(Terminal& terminal) {
    LeftChanges left = std::move(terminal.leftChanges);
    UserChanges own =
        UnsavedChanges(terminal.session.user, terminal.settings, terminal.customLists, terminal.alarms);
    if (!own.IsEmpty()) left.push_back(std::move(own));
    return left;
}

void SaveLeftChanges(LeftChanges& left) {
    std::erase_if(left, [](UserChanges& changes) {
        // Once for all of them, since each would wait for another terminal that has it.
        const UserFilesLock lock(changes.user);
        if (platform::Failed(lock.GetResult())) return false;
        Session session;
        session.user = changes.user;
        // Without any, the lists keep all entries but those that were changed.
        QuoteTables tables;
        UserSettings settings(session);
        CustomLists lists(session, tables, [] {});
        AlarmTable alarms(session, tables);
        GiveChanges(changes, settings, lists, alarms);
        settings.SaveAgain();
        lists.SaveAgain();
        alarms.SaveAgain();
        changes = UnsavedChanges(session.user, settings, lists, alarms);
        return changes.IsEmpty();
    });
}

}  // namespace terminal
