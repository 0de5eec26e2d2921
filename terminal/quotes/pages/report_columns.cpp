#include "terminal/quotes/pages/report_columns.h"

#include <algorithm>
#include <cmath>

#include "common/text.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kLeft = 4;
constexpr int kWidth = 634;
constexpr int kMostCells = 79;

int WidthOf(size_t cells) { return CellWidth(Font::k16) * static_cast<int>(cells); }

// A security as a column of live quotes shows it.
struct LiveQuote {
    void DrawPrice(Point at, int32_t price) const {
        paint.DrawPrice(at, Font::k16, price, slot.prevClose, priceUnit, stock);
    }

    LiveQuote(Terminal& terminal, StockRef itsStock)
        : tables(terminal.tables), paint(terminal.paint), stock(itsStock) {}

    const QuoteTables& tables;
    Painter& paint;
    const StockRef stock;
    const QuoteSlot& slot = tables.Slot(stock);
    const int priceUnit = tables.Category(stock).priceUnit;
};

struct LiveColumn {
    std::string_view key;
    void (*draw)(const LiveQuote& quote, Point at);
    // Without one the column has no order.
    double (*sortKey)(const LiveQuote& quote) = nullptr;
};

constexpr LiveColumn kLiveColumns[] = {
    {"code", [](const LiveQuote& quote,
                Point at) { quote.paint.DrawStockName(at, quote.stock, Font::k16, Colour::kText); }},
    {"now", [](const LiveQuote& quote, Point at) { quote.DrawPrice(at, quote.slot.last); },
     [](const LiveQuote& quote) { return 1.0 * quote.slot.last / quote.priceUnit; }},
    {"open", [](const LiveQuote& quote, Point at) { quote.DrawPrice(at, quote.slot.open); }},
    {"high", [](const LiveQuote& quote, Point at) { quote.DrawPrice(at, quote.slot.high); }},
    {"low", [](const LiveQuote& quote, Point at) { quote.DrawPrice(at, quote.slot.low); }},
    {"buyprice", [](const LiveQuote& quote, Point at) { quote.DrawPrice(at, quote.slot.bids[0].price); }},
    {"sellprice", [](const LiveQuote& quote, Point at) { quote.DrawPrice(at, quote.slot.asks[0].price); }},
    {"rde",
     [](const LiveQuote& quote, Point at) {
         quote.paint.DrawPercentSigned(
             at, Font::k16, ChangeInHundredths(quote.slot.last, quote.slot.prevClose, Rounding::kNearest));
     },
     // What hasn't been traded stands behind all that fell.
     [](const LiveQuote& quote) { return quote.slot.last == 0 ? -1.0 : ChangeRatio(quote.slot); }},
    {"rdz",
     [](const LiveQuote& quote, Point at) {
         quote.paint.DrawPriceChange(at, Font::k16, quote.slot.last, quote.slot.prevClose, quote.priceUnit,
                                     quote.stock);
     }},
    {"volume",
     [](const LiveQuote& quote, Point at) {
         quote.paint.DrawTotalVolume(at, Font::k16, PriceAndVolumeShown(quote.tables, quote.stock).volume,
                                     quote.stock);
     },
     [](const LiveQuote& quote) { return common::UnpackVolume(quote.slot.volume) * 1.0; }},
    {"nowvolume",
     [](const LiveQuote& quote, Point at) {
         quote.paint.DrawCurrentVolume(at, Font::k16, quote.slot.curVolume, quote.stock);
     }},
    {"amount",
     [](const LiveQuote& quote, Point at) {
         quote.paint.DrawAmountFloat(at, Font::k16, quote.slot.amount, quote.stock);
     },
     [](const LiveQuote& quote) { return 1.0 * quote.slot.amount; }}};

// None for a column of the table, and for a key that isn't known.
const LiveColumn* LiveColumnOf(const ReportColumn& column) {
    const auto found = std::ranges::find(kLiveColumns, column.field, &LiveColumn::key);
    return column.type == ReportColumn::kLiveQuote && found != std::end(kLiveColumns) ? found : nullptr;
}

}  // namespace

std::vector<int> LayoutReportColumns(std::vector<ReportColumn>& columns) {
    int cells = 0;
    size_t count = 0;
    while (count < columns.size() && cells + columns[count].width <= kMostCells)
        cells += columns[count++].width;
    columns.resize(count);

    const int gap = count > 1 ? (kWidth - WidthOf(cells)) / static_cast<int>(count - 1) : 0;
    std::vector<int> lefts;
    int left = kLeft;
    for (const ReportColumn& column : columns) {
        lefts.push_back(left);
        left += WidthOf(column.width) + gap;
    }
    return lefts;
}

bool IsReportColumnSortable(const ReportColumn& column) {
    const LiveColumn* live = LiveColumnOf(column);
    return column.type == ReportColumn::kNumber || (live && live->sortKey);
}

double ReportSortKey(Terminal& terminal, const ReportColumn& column, const ReportRow& row, int place) {
    const LiveColumn* live = LiveColumnOf(column);
    if (!live) return common::ParseDouble(row.cells[place]);
    return row.stock ? live->sortKey({terminal, *row.stock}) : NAN;
}

void DrawReportCell(Terminal& terminal, const ReportColumn& column, const ReportRow& row, int place,
                    Point at) {
    if (column.type == ReportColumn::kLiveQuote) {
        const LiveColumn* live = LiveColumnOf(column);
        if (live && row.stock) live->draw({terminal, *row.stock}, at);
        return;
    }
    const std::string& text = row.cells[place];
    if (column.type == ReportColumn::kNumber) at.x += WidthOf(column.width) - WidthOf(text.size());
    // One that is too long for its column covers the next, but not the frame of the screen.
    at.x = std::clamp(at.x, kLeft, kLeft + kWidth - WidthOf(text.size()));
    terminal.paint.DrawFontText(at, text, Font::k16, column.colour);
}

}  // namespace terminal
