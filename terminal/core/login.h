// What the start of the terminal needs of the login screens, which stand above the core.
#pragma once

#include <functional>

namespace terminal {

struct Terminal;

// Settles the session's user, whose mode and name are at first those of the switches or of the last run: asks
// when it must, reads the user's record, and sets the run-time limit of a card. False when the files for that
// can't be read. Only the fonts are loaded yet, and no colours.
using Login = std::function<bool(Terminal& terminal)>;

}  // namespace terminal
