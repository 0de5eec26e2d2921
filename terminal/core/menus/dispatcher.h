// Hands each pass to the screen of the window's code. The screens stand above the core: the program lists
// them.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace terminal {

struct Terminal;

enum class ScreenResult { kDone = 0, kOnlyOnMain = -2, kRestart = -3 };

enum class ScreenId : int;

struct ScreenEntry {
    ScreenId id;
    // Shown while it has no entry.
    std::string title;
    // Called once a pass. Sets itself up while the context's first-entry flag is set, and offers every key to
    // HandleCommonKeys.
    std::function<ScreenResult()> entry = {};
};

class Dispatcher {
public:
    explicit Dispatcher(Terminal& terminal) : terminal_(terminal) {}

    void SetScreens(std::vector<ScreenEntry> screens);
    // A code without an entry shows its title and has the common keys.
    ScreenResult RunScreen();

private:
    Terminal& terminal_;
};

}  // namespace terminal
