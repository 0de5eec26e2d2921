// All that stands beside a security's picture: the quote panel of its kind and under it the right-hand box,
// or the panels of the Level-2 data. For a screen of one security.
#pragma once

#include "terminal/quotes/panels/five_level_panel.h"
#include "terminal/quotes/panels/futures_panel.h"
#include "terminal/quotes/panels/right_quote_box.h"
#include "terminal/quotes/panels/ten_level_panel.h"
#include "terminal/quotes/panels/trade_panels.h"

namespace terminal {

// The last two need Level-2 data. The queues stand under the picture.
enum class PanelSet { kFiveLevels, kTenLevels, kTenLevelsAndQueues };

class SidePanels {
public:
    explicit SidePanels(Terminal& terminal) : terminal_(terminal) {}

    // Both take effect with the next full draw, which has to follow. Only the Level-2 panels ask how far down
    // the picture goes.
    void SetPanels(PanelSet panels, int pictureBottom = 0);
    // From now on a command that turns the box leads through six views, beginning with the first.
    void SetView(BoxView view, BoxView first = BoxView::kTicks) {
        view_ = view;
        firstView_ = first;
    }

    void Draw(PanelCommand& command, StockRef stock);

    bool ShowsSectors() const { return panels_ == PanelSet::kFiveLevels && view_ == BoxView::kSectors; }
    // The list of the selected one, while the box shows some.
    std::optional<int> ChosenSector() const;

private:
    void DrawLevel2(PanelCommand& command, StockRef stock);

    Terminal& terminal_;
    PanelSet panels_ = PanelSet::kFiveLevels;
    int pictureBottom_ = 0;
    BoxView view_ = BoxView::kTicks;
    BoxView firstView_ = BoxView::kTicks;

    RightQuoteBox box_{terminal_};
    FiveLevelPanel fiveLevels_{terminal_};
    FuturesPanel futures_{terminal_};
    TenLevelPanel tenLevels_{terminal_};
    TradeTicksPanel ticks_{terminal_};
    OrderQueuePanel queues_{terminal_};
};

}  // namespace terminal
