// What every screen is. One object serves the whole run; only the dispatcher calls it. A page may note a move
// in the window's context, which ends its part in the pass.
#pragma once

#include <string_view>

#include "terminal/core/screen_context.h"

namespace terminal {

struct Terminal;

// What a page has to draw: what changed since the last pass, or everything on a cleared work area.
enum class Due { kChanges, kAll };

class Page {
public:
    virtual ~Page() = default;

    // The window's list and security are settled. From the menus a page begins afresh; entered directly, it
    // keeps its layout, order and mode.
    virtual void Enter(Entry entry) = 0;
    // Reads what Enter or a key couldn't read. What the page has and where the user is in it stay.
    virtual void ReadAgain() {}
    // Before the keys that all pages share; true uses the key up.
    virtual bool TakeKey(Key, std::string_view /*typed*/) { return false; }
    // What those keys left, with the command that was typed before it. The command is cleared behind Enter.
    virtual void HandleKey(Key, std::string_view /*typed*/) {}
    // Every so often while the user has the pages turned ("-"). No pop-up is open then.
    virtual void TurnPage() {}
    // Once a pass while no pop-up is open: what else the page does by itself.
    virtual void Advance() {}
    // Once a pass.
    virtual void Draw(Due due) = 0;
    // The context has the new place, and the key that led there.
    virtual void Leave() {}

    // In the file of helps, where a screen's own code comes first. Empty for a page that has only that.
    virtual std::string_view HelpTopic() const { return {}; }
};

}  // namespace terminal
