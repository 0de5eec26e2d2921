#include "terminal/quotes/pages/figure_list.h"

#include <utility>

#include "common/text.h"
#include "terminal/core/menus/common_keys.h"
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

void TakeCommand(const std::string& typed, ListKeyActions& actions) {
    actions.open = typed.empty();
    if (!typed.starts_with('#')) return;
    const int column = common::ParseInt(typed.substr(1));
    if (column >= 1 && column <= kMostSortColumns) actions.sortColumn = column;
}

PageCommand PageCommandOf(Key key) {
    constexpr std::pair<Key, PageCommand> kCommands[] = {{kPageUp, PageCommand::kPrevious},
                                                         {kPageDown, PageCommand::kNext},
                                                         {kHome, PageCommand::kFirst},
                                                         {kEndKey, PageCommand::kLast}};
    for (const auto& [itsKey, command] : kCommands)
        if (itsKey == key) return command;
    return PageCommand::kNone;
}

}  // namespace

ListKeyActions HandleListKeys(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    const Key key = WithoutKeypad(context.key);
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
    if (key == kEnter) TakeCommand(context.typed, actions);
    if (key == kMinus) context.turnsPages = !context.turnsPages;
    return actions;
}

void DrawListCursorBox(Painter& paint, int row, bool isOn) {
    const int down = kRowHeight * row;
    paint.Outline({kFirstBox.left, kFirstBox.top + down, kFirstBox.right, kFirstBox.bottom + down},
                  isOn ? Colour::kFrame : Colour::kBackground);
}

void FigureList::RunPass() {
    ScreenContext& context = terminal_.context;
    if ((context.firstEntry || context.entryMode != EntryMode::kMenus) && !Enter()) return;
    HandleCommonKeys(terminal_);
    if (!context.firstEntry) Act(HandleListKeys(terminal_));
    if (context.firstEntry)
        context.turnsPages = false;
    else if (context.redraw)
        Draw();
    else
        DrawAnew(Part::kAll);
}

bool FigureList::Enter() {
    ScreenContext& context = terminal_.context;
    if (std::exchange(context.firstEntry, false)) context.popup = PopupKind::kNone;
    const bool mustChoose = context.entryMode != EntryMode::kDirect;
    if (mustChoose) {
        context.entryMode = EntryMode::kChoosing;
        const std::optional<int> list = ChooseList();
        if (!list) return false;
        context.list = *list;
    }
    context.entryMode = EntryMode::kMenus;
    Build(mustChoose);
    DrawAnew(Part::kAll);
    return true;
}

void FigureList::DrawHeadLine() {
    terminal_.paint.Line({kWorkArea.left, kHeadLineY}, {kWorkArea.right, kHeadLineY}, Colour::kFrame);
}

void FigureList::Draw() {
    Painter& paint = terminal_.paint;
    const Part due = std::exchange(due_, Part::kNothing);
    if (due != Part::kNothing) boxedRow_.reset();
    if (due == Part::kAll) {
        paint.ClearWorkArea();
        DrawHead();
    }
    if (cursor_.Count() == 0) return;
    if (due != Part::kNothing) {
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
