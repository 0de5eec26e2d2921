// The program's table of screens, which it hands to the core's dispatcher.
#pragma once

#include <vector>

#include "terminal/core/menus/dispatcher.h"

namespace terminal {

// One for every ScreenId. The entries own their screens, and must not be called once the terminal is gone.
std::vector<ScreenEntry> MakeScreens(Terminal& terminal);

}  // namespace terminal
