#include "terminal/quotes/panels/side_panels.h"

#include "terminal/core/paged_list.h"
#include "terminal/core/tables/market_loader.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kTurnedViews = 6;

BoxView NextView(BoxView view, BoxView first) {
    const int start = static_cast<int>(first);
    return static_cast<BoxView>(start +
                                Stepped(static_cast<int>(view) - start, Step::kForward, kTurnedViews));
}

}  // namespace

void SidePanels::SetPanels(PanelSet panels, int pictureBottom) {
    panels_ = panels;
    pictureBottom_ = pictureBottom;
}

void SidePanels::Draw(PanelCommand& command, StockRef stock) {
    if (command.IsFull()) ReloadLimits(terminal_.tables, stock);
    if (command.turnsBox) view_ = NextView(view_, firstView_);
    if (panels_ != PanelSet::kFiveLevels) return DrawLevel2(command, stock);
    box_.DrawRightQuoteBox(command, stock, view_);
    if (terminal_.tables.Category(stock).isFuturesStyle)
        futures_.DrawFuturesPanel(command, stock);
    else
        fiveLevels_.DrawFiveLevelQuotePanel(command, stock);
}

std::optional<int> SidePanels::ChosenSector() const {
    return ShowsSectors() ? box_.ChosenList() : std::nullopt;
}

void SidePanels::DrawLevel2(PanelCommand& command, StockRef stock) {
    ticks_.DrawTradeTicksPanel(command, stock);
    tenLevels_.DrawQuotePanel(command, stock, pictureBottom_);
    if (panels_ == PanelSet::kTenLevelsAndQueues) queues_.DrawOrderQueuePanel(command, stock);
}

}  // namespace terminal
