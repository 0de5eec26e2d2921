// Behind the last run of the terminal: gives what still waits to be saved a last chance.
#pragma once

#include "platform/screen/screen.h"
#include "terminal/core/base/own_files.h"
#include "terminal/core/draw/fonts.h"

namespace terminal {

// A window says so when it takes longer, and Esc ends it. Who closes the terminal's window, or switches the
// machine off, has less time.
void SaveAtEnd(platform::Screen& screen, const Fonts& fonts, OwnFiles& files);

}  // namespace terminal
