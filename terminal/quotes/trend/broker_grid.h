// The brokers that queue for a Hong Kong stock, under its trend picture. One cell is selected, and its
// broker's name shown.
#pragma once

#include "terminal/quotes/panel_command.h"
#include "terminal/quotes/trend/trend_layout.h"

namespace terminal {

struct Terminal;

class BrokerGrid {
public:
    explicit BrokerGrid(Terminal& terminal);

    // Its box, lines and labels; the picture outlines its own areas.
    void DrawFrame(const TrendLayout& layout);
    // Reads the queues anew, and draws them with the best prices and the selection.
    void DrawQueues(const TrendLayout& layout, StockRef stock);
    void MoveSelection(Step step);
};

}  // namespace terminal
