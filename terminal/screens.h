// The program's table of screens, which it hands to the core's dispatcher.
#pragma once

#include <vector>

#include "terminal/core/menus/screen_table.h"

namespace terminal {

// One for every ScreenId.
std::vector<ScreenEntry> ListScreens();

}  // namespace terminal
