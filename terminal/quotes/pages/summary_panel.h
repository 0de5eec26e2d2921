// The panel right of a quote page's list: the main indexes and the turnover of both mainland markets.
#pragma once

namespace terminal {

struct Terminal;

// Its frame and labels, on a cleared work area.
void DrawMarketSummaryFrame(Terminal& terminal);
// The values of the indexes that changed, or of all; it takes their change bits. An absent one has none.
void DrawMarketSummaryPanel(Terminal& terminal, bool areAllDue);

}  // namespace terminal
