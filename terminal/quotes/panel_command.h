// What a screen asks of its panels in one pass. It hands the same command to each in turn, and one that
// raises the level makes those behind it draw more too.
#pragma once

#include "terminal/core/paged_list.h"

namespace terminal {

enum class DrawLevel {
    // The values of a security that has news.
    kChanges,
    // The cleared area, frame and labels, and all values.
    kFull,
    // As kChanges, but a trend picture is drawn anew.
    kValues,
};

enum class CursorCommand { kNone, kHide, kToggle, kFirst, kLast, kBack, kForward };

struct PanelCommand {
    bool IsFull() const { return level == DrawLevel::kFull; }

    DrawLevel level = DrawLevel::kChanges;
    // For the trend picture: a change between the whole day and half of it, and a move of its cursor.
    bool togglesView = false;
    CursorCommand cursor = CursorCommand::kNone;
    // The right-hand box has another view; an index's picture shows or hides its value box.
    bool turnsBox = false;
    // The five-level panel turns to its other page.
    bool turnsPanelPage = false;
    // In the right-hand box's sectors, and in the broker grid.
    Step sectorRow = Step::kNone;
    Step brokerCell = Step::kNone;
};

}  // namespace terminal
