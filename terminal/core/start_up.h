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

// Anew for the files of another day, with the fonts of the run before. What is needed was there then, and
// will be again: only a first start fails without it.
enum class Start { kFirst, kAnew };

// The session's user has the mode and the name that the login begins with. Files that can't be read are tried
// for some seconds; then the terminal does without, and names them.
StartError InitTerminal(Terminal& terminal, Start start, const Switches& switches, const Login& login,
                        const ArticleViewer& viewer);

// The user's lists and alarms. While the terminal lacks some, the dispatcher has them read again.
void LoadOwnTables(Terminal& terminal);

// For the console.
std::string StartupErrorText(StartError error);

}  // namespace terminal
