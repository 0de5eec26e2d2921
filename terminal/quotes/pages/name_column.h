// What the pages of securities share: their rows, the column of names with its marks, and the row cursor.
#pragma once

#include <span>

#include "terminal/core/draw/painter.h"

namespace terminal {

struct Terminal;

struct PageRows {
    constexpr int TopOf(int row) const { return top + row * (gap + CellHeight(font)); }

    int count;
    int top;
    int gap;
    Font font;
};

// The names of a page of the list, from 3 pixels left of x on, and behind each its marks. Rows without a
// security are cleared. It may look for files, so it is not for every pass.
void DrawNameColumn(Terminal& terminal, std::span<const StockRef> page, const PageRows& rows, int x,
                    int list);
// One name, whose background follows the quote, and its marks unless one of them tells of a file.
void DrawNameCell(Terminal& terminal, StockRef stock, Point at, Font font, int list);

void DrawRowCursor(Painter& paint, int left, int right, const PageRows& rows, int row, bool isOn);

}  // namespace terminal
