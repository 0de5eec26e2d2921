#include "terminal/quotes/pages/figure_list.h"

#include <utility>

#include "common/text.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

constexpr int kHeadLineY = 20;
constexpr Rect kRowsArea{kWorkArea.left, kHeadLineY + 1, kWorkArea.right, kWorkArea.bottom};
constexpr int kFirstRowY = 24;
constexpr int kRowHeight = 18;
constexpr Rect kFirstBox{2, 22, 68, 40};

constexpr int kMostSortColumns = 16;

void TakeCommand(std::string_view typed, ListKeyActions& actions) {
    actions.open = typed.empty();
    if (!typed.starts_with('#')) return;
    const int column = common::ParseInt(typed.substr(1));
    if (column >= 1 && column <= kMostSortColumns) actions.sortColumn = column;
}

}  // namespace

ListKeyActions ListKeyActionsOf(Key key, std::string_view typed) {
    key = WithoutKeypad(key);
    const auto stepOf = [key](Key back, Key forward) {
        return key == back ? Step::kBack : key == forward ? Step::kForward : Step::kNone;
    };
    ListKeyActions actions;
    actions.row = stepOf(kUp, kDown);
    actions.page = PageCommandOf(key);
    actions.order = stepOf(kSlash, kStar);
    actions.switchColumns = key == kLeft || key == kRight;
    actions.nextList = key == kTab;
    actions.nextSortColumn = key == kPlus;
    if (key == kEnter) TakeCommand(typed, actions);
    return actions;
}

void DrawListCursorBox(Painter& paint, int row, bool isOn) {
    const int down = kRowHeight * row;
    paint.Outline({kFirstBox.left, kFirstBox.top + down, kFirstBox.right, kFirstBox.bottom + down},
                  isOn ? Colour::kFrame : Colour::kBackground);
}

void FigureList::HandleKey(Key key, std::string_view typed) {
    bool& turnsPages = terminal_.context.turnsPages;
    if (WithoutKeypad(key) == kMinus) turnsPages = !turnsPages;
    Act(ListKeyActionsOf(key, typed));
}

void FigureList::DrawHeadLine() {
    terminal_.paint.Line({kWorkArea.left, kHeadLineY}, {kWorkArea.right, kHeadLineY}, Colour::kFrame);
}

void FigureList::Draw(Due due) {
    Painter& paint = terminal_.paint;
    const bool areRowsDue = std::exchange(areRowsDue_, false) || due == Due::kAll;
    if (areRowsDue) boxedRow_.reset();
    if (due == Due::kAll) DrawHead();
    if (cursor_.Count() == 0) return;
    if (areRowsDue) {
        paint.ClearRect(kRowsArea);
        for (int row = 0; row < cursor_.RowsOnPage(); ++row)
            DrawRow(cursor_.FirstOfPage() + row, kFirstRowY + kRowHeight * row);
    }
    if (boxedRow_ == cursor_.Row()) return;
    if (boxedRow_) DrawListCursorBox(paint, *boxedRow_, false);
    boxedRow_ = cursor_.Row();
    DrawListCursorBox(paint, *boxedRow_, true);
}

}  // namespace terminal
