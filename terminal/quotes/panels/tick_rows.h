// The day's newest ticks, under the volumes that were bought and sold. The right-hand box has them, and
// narrower the Level-2 pictures.
#pragma once

#include "terminal/core/draw/painter.h"

namespace terminal {

struct Terminal;

// Of a row that tells a trade. The time begins, and the price and the volume usually end there.
struct TradeColumns {
    NumberFormat format = NumberFormat::kPlain;
    Colour timeColour = Colour::kMarkedDate;
    int timeX = 0;
    int priceEnd = 0;
    int volumeEnd = 0;
};

struct TickLayout {
    Point outsideAt;
    Point insideAt;

    // The first row is at its top, and the newest tick in the last.
    Rect rows;
    int rowHeight = 0;
    size_t rowCount = 0;

    TradeColumns columns;
    int sideX = 0;
    // Behind their two cells.
    int tradesEnd = 0;
    // More trades in a tick show as two diamonds.
    int mostTrades = 0;
};

void DrawTicks(Terminal& terminal, StockRef stock, const TickLayout& layout);

// On a cleared ground. The price gives way to a wide volume, and both stand closer where there is no room.
void DrawTrade(Terminal& terminal, StockRef stock, const TradeColumns& columns, int y, std::string_view time,
               int32_t price, uint32_t volume);

}  // namespace terminal
