// The brokers that queue for a Hong Kong stock, under its trend picture. One cell is selected, and its
// broker's name shown.
#pragma once

#include "terminal/core/tables/side_files.h"
#include "terminal/quotes/panel_command.h"
#include "terminal/quotes/trend/trend_layout.h"

namespace terminal {

struct Terminal;

class BrokerGrid {
public:
    explicit BrokerGrid(Terminal& terminal) : terminal_(terminal) {}

    // Its box, lines and labels; the picture outlines its own areas.
    void DrawFrame(const TrendLayout& layout);
    // Reads the queues anew, and draws them with the best prices and the selection. When they can't be read,
    // those that it shows of the same stock stay.
    void DrawQueues(const TrendLayout& layout, StockRef stock);
    void MoveSelection(Step step);

private:
    void DrawSelection();
    std::string_view BrokerName(int number);

    Terminal& terminal_;
    StockRef stock_;
    // Column after column, the bids first: a broker's number, so many price steps on when negative, or 0.
    // Empty while no queues are shown.
    std::vector<int16_t> cells_;
    int selected_ = 0;
    // Read when the first name is needed.
    std::vector<HkBroker> brokers_;
};

}  // namespace terminal
