// The cursor that runs over the points of a panel.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct ListCursor {
    static constexpr int kHidden = -1;

    int position = kHidden;
    int first = 0;
    int last = 0;
};

// It stops at both ends. A hidden one appears on the first position with a step forward, else on the last.
void MoveListCursor(ListCursor& cursor, CursorCommand command);

}  // namespace terminal
