#include "terminal/quotes/panels/index_strip.h"

#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr size_t kMostWithAmounts = 4;

// From the corner of a picture.
constexpr int kLineY = -23;
constexpr int kNameX = -58;
constexpr int kPriceX = 12;
constexpr int kChangeX = 72;
constexpr int kAmountX = 138;
constexpr int kUnitX = 211;

void DrawLine(Terminal& terminal, const Rect& frame, StockRef index, bool isFull, bool hasAmount) {
    Painter& paint = terminal.paint;
    const auto at = [&frame](int x) { return Point{frame.left + x, frame.top + kLineY}; };
    const Quote& quote = terminal.tables.QuoteOf(index);
    const int unit = terminal.tables.Category(index).priceUnit;
    if (isFull) paint.DrawStockName(at(kNameX), index, Font::k16, Colour::kName);
    paint.DrawPrice(at(kPriceX), Font::k16, quote.last, quote.prevClose, unit, index);
    paint.DrawPriceChange(at(kChangeX), Font::k16, quote.last, quote.prevClose, unit, index);
    if (!hasAmount) return;
    paint.DrawNumberReal(at(kAmountX), Font::k16, quote.amount, index);
    // The mainland's amounts bring their own 万 or 亿.
    if (isFull)
        paint.DrawFontText(at(kUnitX), index.market == kHongKong ? "万元" : "元", Font::k16, Colour::kText);
}

}  // namespace

void DrawIndexStrip(Terminal& terminal, const PanelCommand& command, std::span<TrendPicture> pictures,
                    std::span<const StockRef> indexes) {
    for (size_t i = 0; i < pictures.size(); ++i) {
        const StockRef index = indexes[i];
        if (!terminal.tables.Has(index)) continue;
        if (terminal.tables.IsNews(index) || command.IsFull())
            DrawLine(terminal, pictures[i].Layout().frame, index, command.IsFull(),
                     pictures.size() <= kMostWithAmounts);
        pictures[i].DrawCompactIndexTrend(command, index);
    }
}

}  // namespace terminal
