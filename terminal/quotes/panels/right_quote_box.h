// The box in the lower right corner of the real-time and chart screens.
#pragma once

#include <optional>

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

enum class BoxView { kTicks, kSectors, kMainIndex, kRelatedIndex, kAlerts, kCdp, kOwnTrend, kChooser };

class RightQuoteBox {
public:
    explicit RightQuoteBox(Terminal& terminal);

    // A command that turns the box becomes a full one. Only the small trends clear a change bit.
    void DrawRightQuoteBox(PanelCommand& command, StockRef stock, BoxView view);
    // The list of the selected sector, as of the last time that they were shown.
    std::optional<int> ChosenList() const;
};

}  // namespace terminal
