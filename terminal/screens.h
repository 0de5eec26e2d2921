// The program's table of screens, which it hands to the core's dispatcher.
#pragma once

#include <vector>

#include "terminal/core/menus/screen_table.h"

namespace terminal {

// One for every ScreenId. They belong to this terminal.
std::vector<ScreenEntry> ListScreens(Terminal& terminal);

}  // namespace terminal
