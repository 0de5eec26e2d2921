// Holds the terminal until its user's password is typed.
#pragma once

#include <string>

#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class KeyboardLock : public Popup {
public:
    explicit KeyboardLock(Terminal& terminal) : terminal_(terminal) {}

    void Lock();
    bool IsLocked() const;

    Rect Area() const override;
    void Draw(Painter& paint) override;
    Key HandleKey(Key key) override;

private:
    Terminal& terminal_;
    std::string input_;
};

}  // namespace terminal
