#include "terminal/quotes/panels/side_panels.h"

#include "terminal/core/paged_list.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

// The views from the first on that a command turns through.
constexpr int kTurnedViews = 6;

}  // namespace

void SidePanels::SetPanels(PanelSet panels, int pictureBottom) {
    panels_ = panels;
    pictureBottom_ = pictureBottom;
}

void SidePanels::Draw(PanelCommand& command, StockRef stock) {
    if (command.turnsBox)
        view_ = static_cast<BoxView>(Stepped(static_cast<int>(view_), Step::kForward, kTurnedViews));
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
