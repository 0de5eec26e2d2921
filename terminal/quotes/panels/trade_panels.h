// The two panels under the Level-2 pictures. What the data service doesn't answer stays as it was drawn.
#pragma once

#include "terminal/core/base/request_pause.h"
#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

// The day's newest ticks, and beside them the newest single trades.
class TradeTicksPanel {
public:
    explicit TradeTicksPanel(Terminal& terminal) : terminal_(terminal) {}
    void DrawTradeTicksPanel(const PanelCommand& command, StockRef stock);

private:
    Terminal& terminal_;
    RequestPause pause_;
};

// The orders at the best bid and the best ask.
class OrderQueuePanel {
public:
    explicit OrderQueuePanel(Terminal& terminal) : terminal_(terminal) {}
    void DrawOrderQueuePanel(const PanelCommand& command, StockRef stock);

private:
    Terminal& terminal_;
    RequestPause pause_;
};

}  // namespace terminal
