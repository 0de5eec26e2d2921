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
    // Esc while files were waited for.
    kGivenUp = 0x902,
};

enum class Start {
    // Of the program. It fails when files that the terminal needs are missing.
    kFirst,
    // Behind an earlier run of the terminal in the same program, for the files of another day or for the next
    // user. It keeps the fonts, and waits for the files: they were there before, and will be again.
    kAnew,
};

// The session's user has the mode and the name that the login begins with. Files that can't be read are tried
// for some seconds; then the terminal does without, and names them.
StartError InitTerminal(Terminal& terminal, Start start, const Switches& switches, const Login& login,
                        const ArticleViewer& viewer);

// For the console.
std::string StartupErrorText(StartError error);

}  // namespace terminal
