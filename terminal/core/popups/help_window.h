// The help on the page that the window shows.
#pragma once

namespace terminal {

struct Terminal;

class HelpWindow {
public:
    explicit HelpWindow(Terminal& terminal) : terminal_(terminal) {}

    // Opens it when the context's flag was set, and closes it when that was cleared.
    void OpenHelpWindow();

private:
    Terminal& terminal_;
};

}  // namespace terminal
