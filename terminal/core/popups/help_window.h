// The help on the page that the window shows.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class HelpWindow : public Popup {
public:
    explicit HelpWindow(Terminal& terminal) : terminal_(terminal) {}

    // Nothing for a page without a help.
    void Open();

    Rect Area() const override;
    void Draw(Painter& paint) override;
    // Esc closes it; it leaves no key.
    Key HandleKey(Key key) override;

private:
    Terminal& terminal_;
    std::vector<std::string> lines_;
};

}  // namespace terminal
