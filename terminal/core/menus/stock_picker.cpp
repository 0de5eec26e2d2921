#include "terminal/core/menus/stock_picker.h"

#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr Rect kFirstCell{15, 60, 78, 75};
constexpr Point kCellStep{78, 25};
constexpr Point kTitlePlace{248, 15};
constexpr int kTitleSpacing = 6;
constexpr Point kEmptyListPlace{248, 210};

int RowOf(int place) { return place % StockGrid::kPageCells / StockGrid::kColumns; }

}  // namespace

Rect StockGrid::Cell(int place) {
    const int x = kCellStep.x * (place % kColumns);
    const int y = kCellStep.y * RowOf(place);
    return {kFirstCell.left + x, kFirstCell.top + y, kFirstCell.right + x, kFirstCell.bottom + y};
}

int StockGrid::Moved(int place, int count, Key key) {
    const int first = PageStart(place);
    const int last = std::min(first + kPageCells, count) - 1;
    const int column = place % kColumns;
    const int rowStart = place - column;
    const int rowEnd = std::min(rowStart + kColumns - 1, last);
    switch (key) {
        case platform::kUp:
            return rowStart > first ? place - kColumns : place + (last - place) / kColumns * kColumns;
        case platform::kDown:
            return place + kColumns <= last ? place + kColumns : first + column;
        case platform::kLeft:
            return place > rowStart ? place - 1 : rowEnd;
        case platform::kRight:
            return place < rowEnd ? place + 1 : rowStart;
        case platform::kPageUp:
            return first > 0 ? first - kPageCells : place;
        case platform::kPageDown:
            return last + 1 < count ? last + 1 : place;
        default:
            return place;
    }
}

void StockPicker::Enter(Entry) {
    stocks_ = terminal_.lists.BuildStockList(terminal_.context.list);
    cursor_ = 0;
}

void StockPicker::HandleKey(Key key, std::string_view typed) {
    const bool isEnter = key == platform::kEnter;
    if (stocks_.empty()) {
        if (isEnter) ReturnToPreviousScreen(terminal_);
        return;
    }
    if (!isEnter) return MoveCursor(StockGrid::Moved(cursor_, static_cast<int>(stocks_.size()), key));
    // Behind a command Enter only clears that.
    if (typed.empty()) Take(stocks_[cursor_]);
}

void StockPicker::Draw(Due due) {
    if (due != Due::kAll) return;
    constexpr int kPickingHint = 0;
    Painter& paint = terminal_.paint;
    terminal_.bottomLine.ShowHint(kPickingHint);
    paint.DrawFontText(kTitlePlace, "选择股票", Font::k24, Colour::kMenuTitle, Colour::kBackground,
                       kTitleSpacing);
    if (stocks_.empty())
        paint.DrawFontText(kEmptyListPlace, "无设定之股票", Font::k24, Colour::kTitle);
    else
        DrawPage();
}

void StockPicker::Take(StockRef stock) {
    ScreenContext& context = terminal_.context;
    const int list = context.list;
    const bool isMatch = list == kNameMatchList || list == kCodeMatchList;
    // The screen that waits for a match suits the first one.
    if (stock.IsIndex() || isMatch) {
        JumpToStock(terminal_, stock);
        // A few securities with one code are nothing to turn the pages through.
        context.list = list == kCodeMatchList && !stock.IsIndex() ? kAllStocksList : list;
        return;
    }
    context.stock = stock;
    chosen_();
}

void StockPicker::MoveCursor(int to) {
    if (to == cursor_) return;
    DrawFrame(false);
    const bool turnsPage = StockGrid::PageStart(to) != StockGrid::PageStart(cursor_);
    cursor_ = to;
    if (turnsPage)
        DrawPage();
    else
        DrawFrame(true);
}

void StockPicker::DrawPage() {
    Painter& paint = terminal_.paint;
    const int first = StockGrid::PageStart(cursor_);
    for (int place = first; place < first + StockGrid::kPageCells; ++place) {
        const Rect cell = StockGrid::Cell(place);
        paint.ClearRect(cell);
        if (place < std::ssize(stocks_))
            paint.DrawStockName({cell.left, cell.top}, stocks_[place], Font::k16,
                                RowOf(place) % 2 ? Colour::kText : Colour::kFrame);
    }
    DrawFrame(true);
}

void StockPicker::DrawFrame(bool highlighted) {
    const Rect cell = StockGrid::Cell(cursor_);
    terminal_.paint.DrawFrame65x17({cell.left - 1, cell.top - 1}, highlighted);
}

}  // namespace terminal
