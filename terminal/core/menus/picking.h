// What the list selector and the stock picker share. A screen runs one of them once a pass, behind the common
// keys, until it is no longer open. It clears its first-entry flag before: one that is set tells that the
// window is leaving, which cancels. The Enter that chooses is used up; Esc is left to the screen.
#pragma once

#include "terminal/core/screen_context.h"

namespace terminal {

struct Terminal;

enum class PickState { kOpen, kCancelled, kChosen };

// The context tells which one is open; it has the whole work area.
void BeginPicking(Terminal& terminal, PopupKind kind);
void EndPicking(Terminal& terminal, PopupKind kind);
// What the key makes of an open selector or picker. Enter behind a typed command only clears the command.
PickState StateAfterKey(Terminal& terminal, Key key);

}  // namespace terminal
