// What a typed command leads to from any page: a number to a list, a ranking, an overview or a column; and,
// while the keyboard wizard is off, a code or the initials of a name to their security.
#pragma once

namespace terminal {

struct Terminal;

// Leaves the command typed. One that means nothing, or whose market, category or list isn't there, changes
// nothing.
void RunQuickCommand(Terminal& terminal);

}  // namespace terminal
