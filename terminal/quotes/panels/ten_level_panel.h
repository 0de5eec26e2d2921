// The quote panel of the Level-2 pictures, with the depth and the totals of the data service. Without its
// answer the security's own record stands there: five levels, and no totals.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

class TenLevelPanel {
public:
    explicit TenLevelPanel(Terminal& terminal) : terminal_(terminal) {}

    // The order totals stand under the trend picture, when its bottom leaves room for them. A command
    // that turns the panel's page becomes a full one.
    void DrawQuotePanel(PanelCommand& command, StockRef stock, int pictureBottom);

private:
    Terminal& terminal_;
};

}  // namespace terminal
