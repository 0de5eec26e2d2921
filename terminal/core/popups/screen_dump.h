// The picture as a file in the user's folder.
#pragma once

namespace terminal {

struct Terminal;

// The bell tells that it is done. A failure is reported instead; a guest gets the bell and no file.
void SaveScreenDump(Terminal& terminal);

}  // namespace terminal
