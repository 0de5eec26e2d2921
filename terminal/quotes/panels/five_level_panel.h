// The quote panel at the top right of the real-time and chart screens. Its page holds until the
// program ends.
#pragma once

#include "terminal/quotes/panel_command.h"
#include "terminal/quotes/panels/quote_row_block.h"

namespace terminal {

struct Terminal;

class FiveLevelPanel {
public:
    explicit FiveLevelPanel(Terminal& terminal) : terminal_(terminal) {}

    // A command that turns its page becomes a full one.
    void DrawFiveLevelQuotePanel(PanelCommand& command, StockRef stock);

private:
    Terminal& terminal_;
    RowPage page_ = RowPage::kPrices;
};

}  // namespace terminal
