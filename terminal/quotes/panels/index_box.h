// The box beside the picture of an index: its own figures, the market's main index with the orders and the
// counts of its members, and two more indexes.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

class IndexBox {
public:
    explicit IndexBox(Terminal& terminal) : terminal_(terminal) {}
    void DrawIndexBox(const PanelCommand& command, StockRef index);

private:
    // Rising, unchanged and falling.
    using Counts = std::array<int, 3>;

    void DrawBreadth(StockRef mainIndex);

    Terminal& terminal_;
    // As they were last drawn.
    std::array<Counts, kMarketCount> shownCounts_{};
};

}  // namespace terminal
