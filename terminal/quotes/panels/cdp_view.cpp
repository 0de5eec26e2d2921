#include "terminal/quotes/panels/cdp_view.h"

#include "terminal/core/tables/side_files.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/quote_cells.h"
#include "terminal/quotes/panels/quote_row_block.h"

namespace terminal {
namespace {

constexpr RowBlock kRatios{RowPage::kRatios, 265};
constexpr int kRules[] = {315, 379};

}  // namespace

std::vector<CdpView::Cell> CdpView::ReadCells(StockRef stock) const {
    const auto [date, record] = LookupCdptbpRecord(terminal_.tables, stock).value_or(CdptbpOfClose{});
    const bool isBull = record.trend == common::CdptbpRecord::kRising;
    std::vector<Cell> cells = {
        {LeftColumn(318), "ＮＨ", 489, record.upperPivot1},
        {RightColumn(318), "ＡＨ", 579, record.upperPivot3},
        {LeftColumn(338), "CDP ", 489, record.pivot},
        {LeftColumn(358), "ＮＬ", 489, record.lowerPivot1},
        {RightColumn(358), "ＡＬ", 579, record.lowerPivot3},
        {LeftColumn(383), "多空平衡", 523, record.turningPrice},
        {LeftColumn(403), isBull ? "多头获利" : "空头回补", 523, isBull ? record.nearHigh : record.nearLow},
        {LeftColumn(423), isBull ? "多头停损" : "空头停损", 523,
         isBull ? record.lowAction : record.highAction},
    };
    for (Cell& cell : cells)
        if (cell.price != 0) cell.price = terminal_.history.PriceToday(stock, cell.price, date);
    return cells;
}

void CdpView::Draw(const PanelCommand& command, StockRef stock) {
    if (!terminal_.tables.IsNews(stock) && !command.IsFull()) return;
    if (command.IsFull()) {
        cells_ = ReadCells(stock);
        for (const int y : kRules) DrawPanelRule(terminal_.paint, y);
        DrawQuoteRowLabels(terminal_, stock, kRatios);
    }
    DrawQuoteRowBlock(terminal_, stock, kRatios);
    const CellScene scene(terminal_, stock);
    for (const Cell& cell : cells_) {
        if (command.IsFull()) scene.DrawLabel(cell.at, cell.label);
        scene.DrawPrice({cell.priceX, cell.at.y}, cell.price);
    }
}

}  // namespace terminal
