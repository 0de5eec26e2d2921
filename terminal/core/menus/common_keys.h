// The keys that mean the same on every page: the typed command, the function keys, Esc, and the pop-ups'
// keys.
#pragma once

namespace terminal {

struct Terminal;

// All that comes of the key is told in the window's context.
void HandleCommonKeys(Terminal& terminal);
void ClearTypedCommand(Terminal& terminal);

}  // namespace terminal
