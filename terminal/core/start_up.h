// From the fonts to the first page.
#pragma once

#include "terminal/core/login.h"
#include "terminal/core/popups/start_screens.h"
#include "terminal/core/terminal.h"

namespace terminal {

enum class StartError {
    kNone = 0,
    kFonts = 0x102,
    kScreen = 0x401,
    kMarkets = 0x501,
    kConfiguration = 0x701,
    // Esc while the transcoder was waited for.
    kGivenUp = 0x902,
};

// The session's user has the mode and the name that the login begins with.
StartError InitTerminal(Terminal& terminal, const Switches& switches, const Login& login,
                        const ArticleViewer& viewer);

// Shows for a second that files are waited for, and the error that they gave. False when the user gives up.
bool WaitForFiles(Terminal& terminal, StartError error);

// For the console.
std::string StartupErrorText(StartError error);

}  // namespace terminal
