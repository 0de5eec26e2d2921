// Holds the terminal until its user's password is typed.
#pragma once

#include <string>

#include "platform/screen/keys.h"
#include "terminal/core/popups/popup_box.h"

namespace terminal {

class KeyboardLock {
public:
    explicit KeyboardLock(Terminal& terminal) : terminal_(terminal) {}

    void Lock();
    bool IsLocked() const { return box_.IsOpen(); }
    void HandleKey(platform::Key key);

private:
    void DrawInput();

    Terminal& terminal_;
    PopupBox box_{terminal_};
    std::string input_;
};

}  // namespace terminal
