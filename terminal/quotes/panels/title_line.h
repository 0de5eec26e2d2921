// The quote of a market's main index, in large letters over the market overview's picture.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

// Shows the picture's index when that is "000300" or "000010", else its market's first. The title left of it
// is the screen's.
void DrawCompactQuotePanel(Terminal& terminal, const PanelCommand& command, StockRef index);

}  // namespace terminal
