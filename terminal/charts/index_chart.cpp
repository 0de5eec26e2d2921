#include "terminal/charts/index_chart.h"

#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {

void IndexChart::Enter(Entry entry) {
    ChartScreen::Enter(entry);
    list_.Use(terminal_.lists.AllIndexes());
}

void IndexChart::OpenRealtime() { OpenIndexOverview(terminal_, context_.stock.market, context_.stock.index); }

void IndexChart::DrawBeside(PanelCommand& command) {
    constexpr int kHint = 3;
    constexpr Point kNameAt{460, 2};
    constexpr Point kCodeAt{560, 2};
    const StockRef index = context_.stock;
    if (command.IsFull()) {
        terminal_.bottomLine.ShowHint(kHint);
        terminal_.paint.DrawStockName(kNameAt, index, Font::k24, Colour::kName);
        terminal_.paint.DrawCodeText(kCodeAt, Font::k24, terminal_.tables.QuoteOf(index).code);
    }
    box_.DrawIndexBox(command, index);
}

}  // namespace terminal
