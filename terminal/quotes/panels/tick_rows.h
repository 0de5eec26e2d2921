// The day's newest ticks, under the volumes that were bought and sold. The right-hand box has them, and
// narrower the Level-2 pictures.
#pragma once

#include "terminal/core/draw/painter.h"

namespace terminal {

struct Terminal;

struct TickLayout {
    NumberFormat format = NumberFormat::kPlain;
    Point outsideAt;
    Point insideAt;

    // The first row is at its top, and the newest tick in the last.
    Rect rows;
    int rowHeight = 0;
    size_t rowCount = 0;

    int timeX = 0;
    Colour timeColour = Colour::kMarkedDate;
    int priceX = 0;
    int volumeX = 0;
    int sideX = 0;
    // Behind their two cells.
    int tradesEnd = 0;
    // More trades in a tick show as two diamonds.
    int mostTrades = 0;
};

void DrawTicks(Terminal& terminal, StockRef stock, const TickLayout& layout);

// The narrow layouts have four cells for a volume. Three digits and 万 take a fifth where the price in front
// of them has one to spare (not for Shenzhen's bonds): it then moves so many pixels to the left.
int RoomForLots(const Terminal& terminal, StockRef stock, int32_t price, int64_t lots);
// On a cleared ground. The volume ends in front of this point.
void DrawNarrowLots(Painter& paint, Point end, int64_t lots, int room);

}  // namespace terminal
