#include "terminal/quotes/panels/right_quote_box.h"

#include "common/text.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/tick_rows.h"

namespace terminal {
namespace {

constexpr Rect kClearedArea{454, 262, 637, 442};
constexpr Point kHeadAt{457, 264};
constexpr int kHeadBottom = 280;

constexpr TickLayout kTickLayout{.outsideAt = {489, 264},
                                 .insideAt = {579, 264},
                                 .rows = {456, 281, 636, 440},
                                 .rowHeight = 16,
                                 .rowCount = 10,
                                 .columns = {.timeX = 457, .priceEnd = 553, .volumeEnd = 609},
                                 .sideX = 610,
                                 .tradesEnd = 636,
                                 .mostTrades = 99};

constexpr TrendLayout kSmallPicture{.frame = {515, 280, 635, 440},
                                    .referenceY = 328,
                                    .priceRows = {16, 6},
                                    .volumeBottom = 440,
                                    .volumeRows = {16, 4},
                                    .hasTimeLabels = false,
                                    .hasPercentLabels = false};

void DrawFrameWithHead(Painter& paint, std::string_view head) {
    paint.Outline(kRightBoxArea, Colour::kFrame);
    paint.Line({kRightBoxArea.left, kHeadBottom}, {kRightBoxArea.right, kHeadBottom}, Colour::kFrame);
    paint.DrawFontText(kHeadAt, head, Font::k16, Colour::kCaption);
}

void DrawTicksView(Terminal& terminal, const PanelCommand& command, StockRef stock) {
    if (command.IsFull()) {
        DrawFrameWithHead(terminal.paint, "外盘");
        terminal.paint.DrawFontText({547, kHeadAt.y}, "内盘", Font::k16, Colour::kCaption);
    }
    if (terminal.tables.IsNews(stock) || command.IsFull()) DrawTicks(terminal, stock, kTickLayout);
}

// It may be one that the tables lack.
std::optional<StockRef> IndexFor(const KeyIndexSlots& keys, StockRef stock, BoxView view) {
    if (stock.market == kNeeq) return {};
    if (stock.market == kFutures) return keys.sh000300;
    if (view == BoxView::kMainIndex) return StockRef(stock.market, 0, 0);
    if (IsFund(stock) && stock.market == kShanghai) return keys.sh000011;
    if (IsFund(stock) && stock.market == kShenzhen) return keys.sz399305;
    return keys.OfShares(stock.market, stock.category);
}

void RunIndexOrStockChooser(Terminal& terminal) {
    constexpr int kMostRows = 8;
    constexpr int kFirstRowY = 282;
    constexpr int kRowHeight = 20;
    Painter& paint = terminal.paint;
    DrawFrameWithHead(paint, "请选择指数或股票:");
    const std::vector<StockRef>& matches = terminal.lists.searchResults;
    for (int i = 0; i < kMostRows && i < std::ssize(matches); ++i) {
        const int y = kFirstRowY + kRowHeight * i;
        paint.DrawFontText({457, y}, common::Format("%1d.", i + 1), Font::k16, Colour::kLevel);
        paint.DrawStockName({473, y}, matches[i], Font::k16, Colour::kName);
        paint.DrawCodeText({545, y}, Font::k16, terminal.tables.QuoteOf(matches[i]).code);
    }
}

}  // namespace

RightQuoteBox::RightQuoteBox(Terminal& terminal) : terminal_(terminal), picture_(terminal, kSmallPicture) {}

void RightQuoteBox::DrawRightQuoteBox(PanelCommand& command, StockRef stock, BoxView view) {
    if (command.turnsBox) command.level = DrawLevel::kFull;
    if (command.IsFull()) {
        terminal_.paint.ClearRect(kClearedArea);
        if (view == BoxView::kSectors || view == BoxView::kCdp)
            terminal_.paint.Outline(kRightBoxArea, Colour::kFrame);
    }
    switch (view) {
        case BoxView::kTicks:
            return DrawTicksView(terminal_, command, stock);
        case BoxView::kSectors:
            return sectors_.Draw(command, stock);
        case BoxView::kMainIndex:
        case BoxView::kRelatedIndex:
            return DrawIndex(command, IndexFor(terminal_.side.keyIndexes, stock, view));
        case BoxView::kAlerts:
            return alerts_.DrawRecentAlertsBox({kRightBoxArea.left, kRightBoxArea.top}, command.IsFull());
        case BoxView::kCdp:
            return cdp_.Draw(command, stock);
        case BoxView::kOwnTrend:
            return picture_.DrawCompactStockTrend(command, stock);
        case BoxView::kChooser:
            if (command.IsFull()) RunIndexOrStockChooser(terminal_);
    }
}

void RightQuoteBox::DrawIndex(const PanelCommand& command, std::optional<StockRef> index) {
    if (!index || !terminal_.tables.Has(*index)) return;
    const Point nameAt{kSmallPicture.frame.left, kSmallPicture.frame.top - CellHeight(Font::k16)};
    if (command.IsFull()) terminal_.paint.DrawStockName(nameAt, *index, Font::k16, Colour::kName);
    picture_.DrawCompactIndexTrend(command, *index);
}

}  // namespace terminal
