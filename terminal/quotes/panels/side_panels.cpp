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

// A share may turn out to have no limits today, as on its first day: the files then have none any longer.
bool HasLeftItsLimits(const QuoteSlot& slot) {
    const HistoryFigures& known = slot.history;
    return known.limitUp != 0 && (slot.high > known.limitUp || (slot.low != 0 && slot.low < known.limitDown));
}

}  // namespace

void SidePanels::SetPanels(PanelSet panels, int pictureBottom) {
    panels_ = panels;
    pictureBottom_ = pictureBottom;
}

void SidePanels::Draw(PanelCommand& command, StockRef stock) {
    QuoteTables& tables = terminal_.tables;
    const bool isNewPrice = !stock.HasIndexSlot() && tables.IsNews(stock);
    if (command.IsFull() || (isNewPrice && HasLeftItsLimits(tables.Slot(stock)))) ReloadLimits(tables, stock);
    if (panels_ != PanelSet::kFiveLevels) return DrawLevel2(command, stock);
    if (command.turnsBox) view_ = NextView(view_, firstView_);
    box_.DrawRightQuoteBox(command, stock, view_);
    if (tables.Category(stock).isFuturesStyle)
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
