#include "terminal/quotes/panels/cdp_view.h"

#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/tables/side_files.h"
#include "terminal/core/terminal.h"
#include "terminal/info/viewer/article_box.h"
#include "terminal/quotes/panels/quote_row_block.h"

namespace terminal {
namespace {

constexpr RowBlock kRatios{RowPage::kRatios, 265};
constexpr int kRules[] = {315, 379};

struct Cell {
    Point at;
    const char* label;
    int priceX;
    int32_t price;
};

std::array<Cell, 8> CellsOf(const common::CdptbpRecord& record) {
    const bool isBull = record.trend == common::CdptbpRecord::kRising;
    return {{
        {{457, 318}, "ＮＨ", 489, record.upperPivot1},
        {{547, 318}, "ＡＨ", 579, record.upperPivot3},
        {{457, 338}, "CDP ", 489, record.pivot},
        {{457, 358}, "ＮＬ", 489, record.lowerPivot1},
        {{547, 358}, "ＡＬ", 579, record.lowerPivot3},
        {{457, 383}, "多空平衡", 523, record.turningPrice},
        {{457, 403}, isBull ? "多头获利" : "空头回补", 523, isBull ? record.nearHigh : record.nearLow},
        {{457, 423}, isBull ? "多头停损" : "空头停损", 523, isBull ? record.lowAction : record.highAction},
    }};
}

}  // namespace

void CdpView::Draw(const PanelCommand& command, StockRef stock) {
    Painter& paint = terminal_.paint;
    const QuoteTables& tables = terminal_.tables;
    if (command.IsFull()) {
        record_ = LookupCdptbpRecord(tables, stock).value_or(common::CdptbpRecord{});
        for (const int y : kRules)
            paint.Line({kRightBoxArea.left, y}, {kRightBoxArea.right, y}, Colour::kGrid);
        DrawQuoteRowLabels(terminal_, stock, kRatios);
        for (const Cell& cell : CellsOf(record_))
            paint.DrawFontText(cell.at, cell.label, Font::k16, Colour::kCaption);
    } else if (!tables.HasChange(stock, kWindowChange)) {
        return;
    }
    DrawQuoteRowBlock(terminal_, stock, kRatios);
    for (const Cell& cell : CellsOf(record_))
        paint.DrawPrice({cell.priceX, cell.at.y}, Font::k16, cell.price,
                        ReferencePrice(tables.QuoteOf(stock)), tables.Category(stock).priceUnit, stock);
}

}  // namespace terminal
