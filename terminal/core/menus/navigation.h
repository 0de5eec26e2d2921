// The ways through the tree of screens: what a code's neighbours are, and how the window gets there and back.
#pragma once

#include "terminal/core/screen_context.h"

namespace terminal {

struct Terminal;

ScreenCode ParentScreenCode(ScreenCode code);
ScreenCode ChildScreenCode(ScreenCode code, int item);
ScreenNumber ScreenForListCode(Terminal& terminal, ScreenCode code);

// Saves the way back; callers do so only while none is held, as RememberOnce does.
void RememberScreen(Terminal& terminal);
void RememberOnce(Terminal& terminal);
// Gives the window the code, number and list that show the security, which the caller has stored in it.
void OpenScreenForStock(Terminal& terminal, StockRef stock);

// Where the window stands, from the user's settings and into them.
void RestoreWindowState(Terminal& terminal);
void SaveWindowState(Terminal& terminal);

}  // namespace terminal
