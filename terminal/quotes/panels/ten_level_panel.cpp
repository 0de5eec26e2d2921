#include "terminal/quotes/panels/ten_level_panel.h"

#include "common/text.h"
#include "terminal/core/draw/number_text.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/quote_cells.h"

namespace terminal {
namespace {

using namespace cells;

constexpr Font kFont = Font::k16;

constexpr Rect kArea{439, 1, 637, 305};
constexpr Rect kBookFrame{439, 25, 546, 305};
constexpr Rect kFiguresFrame{546, 25, 637, 305};
constexpr Rect kTotalsArea{1, 320, 390, 335};
constexpr int kTotalsY = 321;

constexpr int kLevels = 10;
constexpr int kLevelStep = 14;
// Of the best bid, and of the line above it.
constexpr int kMiddleY = 165;
constexpr int kLevelLabelX = 441;
constexpr int kLevelPriceX = 457;
constexpr int kLevelVolumeX = 497;

void DrawTradeCountCell(const CellScene& scene, Point at) {
    const int32_t count = scene.day.tradeCount;
    scene.paint.DrawFontText(at, count == 0 ? Dashes() : FormatFixedPoint(count, 1, kValueCells), kFont,
                             Colour::kCurrentVolume);
}

constexpr Cell kTradeCount{"总笔", DrawTradeCountCell};
// The service tells the levels in lots, but these totals in shares.
constexpr Cell kAllBids{"总买", [](const CellScene& s, Point at) { s.DrawVolume(at, s.day.allBids.volume); }};
constexpr Cell kAllAsks{"总卖", [](const CellScene& s, Point at) { s.DrawVolume(at, s.day.allAsks.volume); }};
constexpr Cell kAverageBid{"买均",
                           [](const CellScene& s, Point at) { s.DrawPrice(at, s.day.allBids.price); }};
constexpr Cell kAverageAsk{"卖均",
                           [](const CellScene& s, Point at) { s.DrawPrice(at, s.day.allAsks.price); }};

constexpr Point Row(int y) { return {548, y}; }

constexpr CellPlace kPlaces[] = {
    {kLast, Row(26)},         {kChange, Row(43)},         {kPercent, Row(60)},    {kAverage, Row(77)},
    {kTotalVolume, Row(94)},  {kCurrentVolume, Row(111)}, {kAmount, Row(128)},    {kTradeCount, Row(145)},
    {kOpen, Row(161)},        {kHigh, Row(177)},          {kLow, Row(193)},       {kTurnover, Row(209)},
    {kVolumeRatio, Row(225)}, {kLimitUp, Row(241)},       {kLimitDown, Row(257)}, {kEarningsRatio, Row(273)},
    {kBookRatio, Row(289)},
};
constexpr CellPlace kTotalsPlaces[] = {
    {kAllBids, {4, kTotalsY}},
    {kAverageBid, {106, kTotalsY}},
    {kAllAsks, {197, kTotalsY}},
    {kAverageAsk, {300, kTotalsY}},
};

struct BookRow {
    BookSide side;
    // The best is 1.
    int number;
    int y;
    Level level;
};

// From the top down.
std::vector<BookRow> RowsOf(const QuoteEx& day) {
    std::vector<BookRow> rows;
    for (int n = kLevels; n >= 1; --n)
        rows.push_back({BookSide::kAsk, n, kMiddleY - n * kLevelStep, day.asks[n - 1]});
    for (int n = 1; n <= kLevels; ++n)
        rows.push_back({BookSide::kBid, n, kMiddleY + (n - 1) * kLevelStep, day.bids[n - 1]});
    return rows;
}

int PriceCells(const BookRow& row, StockRef stock) {
    return PriceCells(row.level.price, stock, NumberFormat::kCompact);
}

// A price of six cells leaves the label only one.
std::string LabelOf(const BookRow& row, StockRef stock) {
    const bool isAsk = row.side == BookSide::kAsk;
    if (PriceCells(row, stock) == 5)
        return row.number > 1 ? common::Format("%2d", row.number) : isAsk ? "卖" : "买";
    if (row.number == 1) return isAsk ? "S" : "B";
    return row.number == kLevels ? "+" : std::to_string(row.number);
}

void DrawOrders(const CellScene& scene, const BookRow& row) {
    scene.DrawPrice({kLevelVolumeX - PriceCells(row, scene.stock) * CellWidth(kFont), row.y}, row.level.price,
                    NumberFormat::kCompact);
    scene.paint.DrawCurrentVolume({kLevelVolumeX, row.y}, kFont, row.level.volume, scene.stock,
                                  NumberFormat::kCompactBook);
}

// The labels change with the width of the prices, so they are drawn with them.
void DrawBook(const CellScene& scene) {
    const std::vector<BookRow> rows = RowsOf(scene.day);
    scene.paint.ClearRect({kLevelLabelX, rows.front().y, kLevelPriceX - 1, rows.back().y + kLevelStep});
    for (const BookRow& row : rows) {
        DrawOrders(scene, row);
        // The two best keep clear of the line between them.
        const int shift = row.number > 1 ? 0 : row.side == BookSide::kAsk ? -1 : 1;
        scene.DrawLabel({kLevelLabelX, row.y + shift}, LabelOf(row, scene.stock));
    }
}

void DrawFrame(Painter& paint) {
    paint.Line({kBookFrame.left, kMiddleY}, {kBookFrame.right, kMiddleY}, Colour::kFrame);
    paint.Outline(kBookFrame, Colour::kFrame);
    paint.Outline(kFiguresFrame, Colour::kFrame);
}

void DrawPanel(const CellScene& scene, bool isFull) {
    if (isFull) BeginQuotePanel(scene.terminal, scene.stock, kArea);
    DrawBook(scene);
    scene.Draw(kPlaces, isFull);
    // The first and the last level reach into it.
    DrawFrame(scene.paint);
}

}  // namespace

void TenLevelPanel::DrawQuotePanel(PanelCommand& command, StockRef stock, int pictureBottom) {
    if (command.turnsPanelPage) command.level = DrawLevel::kFull;
    if (!terminal_.tables.IsNews(stock) && !command.IsFull()) return;

    CellScene scene(terminal_, stock);
    if (scene.quote.prevClose == 0) scene.reference = kFallbackReference;
    const auto answer = terminal_.session.service->RequestQuoteEx(terminal_.tables.MakeStockKey(stock));
    if (answer) scene.day = *answer;

    DrawPanel(scene, command.IsFull());

    if (pictureBottom >= kTotalsY) return;
    if (command.IsFull()) scene.paint.ClearRect(kTotalsArea);
    scene.Draw(kTotalsPlaces, command.IsFull());
}

}  // namespace terminal
