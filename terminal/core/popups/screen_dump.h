// The picture as a file in the user's folder.
#pragma once

namespace terminal {

struct Terminal;

void SaveScreenDump(Terminal& terminal);

}  // namespace terminal
