#include "terminal/core/menus/keyboard_wizard.h"

#include <cctype>

#include "common/text.h"
#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

constexpr Rect kListArea{456, 264, 623, 440};
constexpr Point kFirstLine{459, 267};
constexpr int kLineHeight = 19;
constexpr int kPageLines = 9;
constexpr int kCursorRight = 610;

constexpr Rect kThumbTrack{626, 276, 634, 428};
constexpr int kThumbHeight = 8;
// The column's edge, the ends of the track, and the two arrow heads.
constexpr std::pair<Point, Point> kScrollLines[] = {
    {{624, 264}, {624, 440}}, {{625, 275}, {636, 275}}, {{625, 429}, {636, 429}}, {{630, 268}, {627, 271}},
    {{630, 268}, {633, 271}}, {{630, 436}, {627, 433}}, {{630, 436}, {633, 433}}};

// The screens know "+" behind a code by the length of the command.
constexpr size_t kShortestOverlayCode = 5;
constexpr std::string_view kCtrlFunctionName = "C_F";

int PageOf(int candidate) { return candidate / kPageLines; }
int LineY(int candidate) { return kFirstLine.y + kLineHeight * (candidate % kPageLines); }

// kNoKey when the text names none.
Key KeyNamed(const std::string& text) {
    constexpr std::pair<const char*, Key> kNames[] = {
        {"+", kPlus}, {"-", kMinus}, {"*", kKeypadStar}, {"/", kSlash}, {"TAB", kTab}};
    const std::string name = common::ToUpper(text);
    for (const auto& [start, key] : kNames)
        if (name.starts_with(start)) return key;
    if (name.starts_with(kCtrlFunctionName) && std::isdigit(name[kCtrlFunctionName.size()]))
        return CtrlFunctionKey(name[kCtrlFunctionName.size()] - '0');
    return kNoKey;
}

int MovedCursor(int cursor, int count, Key key) {
    const int page = PageOf(cursor);
    switch (key) {
        case kUp:
            return std::max(cursor - 1, 0);
        case kDown:
            return cursor + 1 < count ? cursor + 1 : cursor;
        case kPageUp:
            return page > 0 ? (page - 1) * kPageLines : cursor;
        case kPageDown:
            return page < PageOf(count - 1) ? (page + 1) * kPageLines : cursor;
        default:
            return cursor;
    }
}

}  // namespace

void KeyboardWizard::Search() {
    const ScreenContext& context = terminal_.context;
    if (!context.wizardOpen) Open();
    candidates_ = SearchWizardCandidates(
        context.typed, context, terminal_.menus.ItemCount(),
        {terminal_.tables, terminal_.customLists, terminal_.configuration, terminal_.side.pinyin});
    cursor_ = 0;
    DrawWizardPage();
}

void KeyboardWizard::HandleKey() {
    Key& key = terminal_.context.key;
    if (key != kEnter && key != kPlus && key != kKeypadPlus) {
        MoveCursor(MovedCursor(cursor_, Count(), key));
        key = kNoKey;
        return;
    }
    if (!candidates_.empty())
        Take(candidates_[cursor_]);
    else if (key != kEnter)
        DropKeyAndCommand();
    Close();
}

void KeyboardWizard::Close() {
    ScreenContext& context = terminal_.context;
    if (!context.wizardOpen) return;
    terminal_.paint.GetPicture().Restore(covered_);
    candidates_.clear();
    context.wizardOpen = false;
    context.redraw = true;
}

void KeyboardWizard::Open() {
    Painter& paint = terminal_.paint;
    covered_ = paint.GetPicture().Save(kRightBoxArea);
    paint.ClearRect(kRightBoxArea);
    paint.Outline(kRightBoxArea, Colour::kMenuTitle);
    for (const auto& [from, to] : kScrollLines) paint.Line(from, to, Colour::kMenuTitle);

    ScreenContext& context = terminal_.context;
    // The real-time screens and the charts go on drawing, and spare the box.
    const int group = GroupOf(context.code);
    if (group != kRealtimeGroup && group != kChartGroup) context.redraw = false;
    context.displayMode = 0;
    context.wizardOpen = true;
}

void KeyboardWizard::MoveCursor(int to) {
    if (to == cursor_) return;
    DrawWizardCursor(false);
    const bool turnsPage = PageOf(to) != PageOf(cursor_);
    cursor_ = to;
    if (turnsPage)
        DrawWizardPage();
    else
        DrawWizardCursor(true);
}

// With its cursor and the thumb.
void KeyboardWizard::DrawWizardPage() {
    Painter& paint = terminal_.paint;
    paint.ClearRect(kListArea);
    paint.ClearRect(kThumbTrack);
    if (candidates_.empty()) return;

    const int page = PageOf(cursor_);
    for (int i = page * kPageLines; i < Count() && PageOf(i) == page; ++i) {
        const WizardCandidate& candidate = candidates_[i];
        const std::string line =
            common::Format("%-6s %s", candidate.text.c_str(), candidate.description.c_str());
        paint.DrawFontText({kFirstLine.x, LineY(i)}, line, Font::k16, Colour::kName);
    }
    DrawWizardCursor(true);

    const int travel = kThumbTrack.bottom - kThumbTrack.top - kThumbHeight;
    const int y = kThumbTrack.top + page * travel / std::max(PageOf(Count() - 1), 1);
    paint.Outline({kThumbTrack.left, y, kThumbTrack.right, y + kThumbHeight}, Colour::kMenuTitle);
}

void KeyboardWizard::DrawWizardCursor(bool shown) {
    const int y = LineY(cursor_) + CellHeight(Font::k16);
    terminal_.paint.Line({kFirstLine.x, y}, {kCursorRight, y}, shown ? Colour::kFrame : Colour::kBackground);
}

void KeyboardWizard::Take(const WizardCandidate& candidate) {
    ScreenContext& context = terminal_.context;
    if (const Key named = candidate.stock ? kNoKey : KeyNamed(candidate.text); named != kNoKey) {
        ClearTypedCommand(terminal_);
        context.key = named;
        return;
    }
    context.typed = candidate.text;
    if (context.key == kEnter && !candidate.stock) return;
    if (context.key == kEnter) {
        if (!context.IsMenu()) RememberOnce(terminal_);
        JumpToStock(terminal_, *candidate.stock);
    } else if (candidate.stock && candidate.text.size() >= kShortestOverlayCode) {
        context.overlayStock = *candidate.stock;
        return;
    }
    DropKeyAndCommand();
}

void KeyboardWizard::DropKeyAndCommand() {
    terminal_.context.key = kNoKey;
    ClearTypedCommand(terminal_);
}

}  // namespace terminal
