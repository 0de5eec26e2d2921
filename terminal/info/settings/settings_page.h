// What all settings screens have in common. Each changes values of its own until End stores them and leads
// back; Esc leaves the settings as they were. Of the keys that mean the same on every page, only those for
// the way back, the help and the picture's file do so here.
#pragma once

#include "terminal/core/draw/painter.h"
#include "terminal/core/menus/page.h"

namespace terminal {

class SettingsPage : public Page {
public:
    void Enter(Entry entry) final;
    bool TakeKey(Key key, std::string_view typed) final;
    void Draw(Due due) final;

protected:
    // Of the verb that begins the menu item's text.
    static constexpr size_t kVerbBytes = 4;

    explicit SettingsPage(Terminal& terminal) : terminal_(terminal) {}

    // From the settings, at every visit.
    virtual void Load() = 0;
    // Whether Esc or End has still something to do on the page, and so doesn't lead back.
    virtual bool Keeps(Key) { return false; }
    // Any key but End. All is drawn anew behind it.
    virtual void Change(Key key, std::string_view typed) = 0;
    // False when the settings have the new values for this run only: then the page stays and says so.
    virtual bool Store() = 0;
    // The menu item's text.
    virtual std::string Title() const;
    virtual void DrawSettings() = 0;
    virtual void TellFailure();

    // Into the middle of the row.
    void DrawKeys(int y, std::string_view text, int spacing = 2);
    void TellWhetherStored(bool isStored) { isUnsaved_ = !isStored; }

    Terminal& terminal_;

private:
    bool isUnsaved_ = false;
};

}  // namespace terminal
