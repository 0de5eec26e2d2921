// The help on the page that the window shows.
#pragma once

#include "terminal/core/popups/popup_box.h"

namespace terminal {

class HelpWindow {
public:
    explicit HelpWindow(Terminal& terminal) : terminal_(terminal) {}

    // Opens it when the context's flag was set, and closes it when that was cleared, which uses up the key.
    // Without a help on the page, the flag is cleared again.
    void OpenHelpWindow();

private:
    void Open();

    Terminal& terminal_;
    PopupBox box_{terminal_};
};

}  // namespace terminal
