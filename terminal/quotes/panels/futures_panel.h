// Stands in the place of the five-level panel for categories of the futures style.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

class FuturesPanel {
public:
    explicit FuturesPanel(Terminal& terminal) : terminal_(terminal) {}
    void DrawFuturesPanel(const PanelCommand& command, StockRef stock);

private:
    Terminal& terminal_;
    // The open interest as it was last drawn.
    int32_t shownInterest_ = 0;
};

}  // namespace terminal
