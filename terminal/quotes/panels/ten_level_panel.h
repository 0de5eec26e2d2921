// The quote panel of the Level-2 pictures, with the depth and the totals of the data service. Leaves the
// change bit.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

class TenLevelPanel {
public:
    // The short one ends above the place of the right-hand box.
    enum class Height { kFull, kShort };

    explicit TenLevelPanel(Terminal& terminal);

    // The order totals stand under the trend picture, when its bottom leaves room for them.
    void DrawQuotePanel(PanelCommand& command, StockRef stock, int pictureBottom, Height height);
};

}  // namespace terminal
