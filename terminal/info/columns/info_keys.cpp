#include "terminal/info/columns/info_keys.h"

#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

constexpr int kTitleY = 15;
constexpr int kTitleSpacing = 2;

constexpr std::pair<Key, InfoCursor> kCursorKeys[] = {{kLeft, InfoCursor::kLeft},
                                                      {kRight, InfoCursor::kRight},
                                                      {kUp, InfoCursor::kUp},
                                                      {kDown, InfoCursor::kDown}};

bool IsAmongColumns(ScreenCode code) {
    return GroupOf(code) == kAnnouncementGroup && code != kTodayFocusCode;
}

}  // namespace

InfoViewEvent HandleInfoKeys(Terminal& terminal, Key key, std::string_view typed) {
    ScreenContext& context = terminal.context;
    key = WithoutKeypad(key);
    if (key == kEnter && typed.empty()) return {.cursor = InfoCursor::kEnter};
    if (key == kMinus) context.turnsPages = !context.turnsPages;
    if ((key == kSlash || key == kStar) && IsAmongColumns(context.code))
        GoToScreen(terminal, key == kSlash ? PreviousSiblingCode(terminal, context.code)
                                           : NextSiblingCode(terminal, context.code));
    for (const auto& [other, cursor] : kCursorKeys)
        if (key == other) return {.cursor = cursor};
    return {.page = PageCommandOf(key)};
}

void DrawInfoHead(Terminal& terminal, std::string_view title) {
    terminal.bottomLine.ShowHint(kInfoHint);
    const Point large = Centred(kTitleY, title, Font::k24, kTitleSpacing);
    const Font font = large.x > kWorkArea.left ? Font::k24 : Font::k16;
    terminal.paint.DrawCentred(kTitleY, title, font, Colour::kTitle, kTitleSpacing);
}

}  // namespace terminal
