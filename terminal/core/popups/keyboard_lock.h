// Holds the terminal until its user's password is typed.
#pragma once

#include "platform/screen/keys.h"

namespace terminal {

struct Terminal;

class KeyboardLock {
public:
    explicit KeyboardLock(Terminal& terminal) : terminal_(terminal) {}

    void Lock();
    bool IsLocked() const;
    void HandleKey(platform::Key key);

private:
    Terminal& terminal_;
};

}  // namespace terminal
