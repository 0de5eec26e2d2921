#include "terminal/quotes/pages/figure_list.h"

#include <utility>

#include "common/text.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

// Above the first row.
constexpr int kHeadLineGap = 4;
constexpr int kCursorLeft = 2;

void TakeCommand(std::string_view typed, ListKeyActions& actions) {
    actions.open = typed.empty();
    actions.command = typed;
    if (typed.size() > 1 && typed.front() == '#') actions.number = common::ParseInt(typed.substr(1));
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

void FigureList::HandleKey(Key key, std::string_view typed) {
    bool& turnsPages = terminal_.context.turnsPages;
    if (WithoutKeypad(key) == kMinus) turnsPages = !turnsPages;
    Act(ListKeyActionsOf(key, typed));
}

bool FigureList::ShowPage(PageCommand command) {
    if (!cursor_.TurnPage(command)) return false;
    DrawRowsAnew();
    return true;
}

void FigureList::DrawHeadLine() {
    const int y = rows_.top - kHeadLineGap;
    terminal_.paint.Line({kWorkArea.left, y}, {kWorkArea.right, y}, Colour::kFrame);
}

void FigureList::Draw(Due due) {
    Painter& paint = terminal_.paint;
    const bool areRowsDue = std::exchange(areRowsDue_, false) || due == Due::kAll;
    if (due == Due::kAll) DrawHead();
    if (cursor_.Count() == 0) return;
    if (areRowsDue) {
        paint.ClearRect({kWorkArea.left, rows_.top - kHeadLineGap + 1, kWorkArea.right, kWorkArea.bottom});
        boxedRow_.reset();
        DrawPage();
    }
    bool isBoxDue = boxedRow_ != cursor_.Row();
    for (int row = 0; row < cursor_.RowsOnPage(); ++row) {
        const int position = cursor_.FirstOfPage() + row;
        if (!IsNews(position) && !areRowsDue) continue;
        DrawRow(position, rows_.TopOf(row));
        // A row can cover the edge of its box.
        isBoxDue |= row == cursor_.Row();
    }
    if (!isBoxDue) return;
    if (boxedRow_) DrawRowCursor(paint, kCursorLeft, cursorRight_, rows_, *boxedRow_, false);
    boxedRow_ = cursor_.Row();
    DrawRowCursor(paint, kCursorLeft, cursorRight_, rows_, *boxedRow_, true);
}

}  // namespace terminal
