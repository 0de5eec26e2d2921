// The program RUKD, from its command line to its end.
#pragma once

#include <string>
#include <vector>

namespace terminal {

// Takes the arguments behind the program's name, in GBK. With "--script FILE" a script takes the window's
// place. Gives the exit code: 1 when the terminal couldn't start or the script failed.
int TerminalMain(std::vector<std::string> arguments);

}  // namespace terminal
