#include "terminal/core/menus/common_keys.h"

#include <cctype>

#include "common/text.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/menus/quick_commands.h"
#include "terminal/core/popups/screen_dump.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

constexpr Rect kTypedField{527, 463, 574, 478};
constexpr int kFunctionKeys = 10;

int TypedX(size_t position) { return kTypedField.left + CellWidth(Font::k16) * static_cast<int>(position); }

bool IsBelowMenuOf(int group, ScreenCode code) { return GroupOf(code) == group && code != MakeCode(group); }

// Only the financial list has commands that begin with "#".
bool IsCommandCharacter(const ScreenContext& context, char character) {
    if (character == '#') return context.typed.empty() && IsBelowMenuOf(kFinancialGroup, context.code);
    return std::isalnum(character) || character == '.';
}

void TypeCharacter(Terminal& terminal, char character) {
    ScreenContext& context = terminal.context;
    // The screening screens and the tools have fields of their own.
    if (IsBelowMenuOf(kScreeningGroup, context.code) || IsBelowMenuOf(kToolsGroup, context.code)) return;
    if (context.typed == "." && std::isdigit(character)) ClearTypedCommand(terminal);
    if (context.typed.size() >= ScreenContext::kTypedLength) return;
    terminal.paint.DrawFontText({TypedX(context.typed.size()), kTypedField.top}, {&character, 1}, Font::k16,
                                Colour::kFrame);
    context.typed += character;
    if (!terminal.settings.config.wizardOff && context.code != MakeCode(kTradingGroup))
        terminal.wizard.Search();
}

void RemoveCharacter(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    if (context.typed.empty() || IsBelowMenuOf(kToolsGroup, context.code)) return;
    context.typed.pop_back();
    const size_t length = context.typed.size();
    terminal.paint.ClearRect({TypedX(length), kTypedField.top, TypedX(length + 1) - 1, kTypedField.bottom});
    if (!context.wizardOpen) return;
    if (length > 0)
        terminal.wizard.Search();
    else
        terminal.wizard.Close();
}

bool IsWizardsKey(const Terminal& terminal) {
    const ScreenContext& context = terminal.context;
    const int group = GroupOf(context.code);
    switch (context.key) {
        case kUp:
        case kDown:
        case kPageUp:
        case kPageDown:
            return true;
        case kEnter:
            return terminal.notice.Kind() != NoticeKind::kNews;
        case kPlus:
        case kKeypadPlus:
            return !context.IsMenu() && (group == kRealtimeGroup || group == kChartGroup);
        default:
            return false;
    }
}

// Afterwards the context has the key and the command that are left to be handled.
void ServeWizard(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    if (IsWizardsKey(terminal)) return terminal.wizard.HandleKey();
    if (context.key == kNoKey || context.key == kBackspace) return;
    ClearTypedCommand(terminal);
    terminal.wizard.Close();
    if (context.key == kEsc) context.key = kNoKey;
}

// For keyboards that have digits only.
void TurnCommandIntoKey(Terminal& terminal) {
    constexpr std::pair<const char*, Key> kKeys[] = {{"112", kAltH}, {"170", kAltJ}};
    for (const auto& [command, key] : kKeys) {
        if (terminal.context.typed != command) continue;
        ClearTypedCommand(terminal);
        terminal.context.key = key;
    }
}

void HandleFunctionKey(Terminal& terminal, int number) {
    ScreenContext& context = terminal.context;
    ClearTypedCommand(terminal);
    if (context.IsMenu()) {
        terminal.menus.ChooseItem(number);
        return;
    }
    context.key = kEnter;
    context.typed = common::Format("%02d", number);
    RunQuickCommand(terminal);
}

void HandleEsc(Terminal& terminal) {
    const ScreenContext& context = terminal.context;
    if (!context.IsMenu() && (context.popup == PopupKind::kOwn || context.daysBack != 0)) return;
    if (context.code != kTopMenuCode) ReturnToPreviousScreen(terminal);
    ClearTypedCommand(terminal);
}

void OpenChosenStock(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    const StockRef stock = context.stock;
    if (!context.previous || (context.list == kScreeningList && !stock.IsIndex())) RememberScreen(terminal);
    if (stock.IsIndex()) return JumpToStock(terminal, stock);
    // The window keeps the list that the security was chosen from; a typed code would change it.
    JumpToScreen(terminal, DefaultRealtimeCode(terminal, stock.market));
}

void HandleBareEnter(Terminal& terminal) {
    const ScreenContext& context = terminal.context;
    if (terminal.notice.Kind() == NoticeKind::kNews) {
        terminal.notice.Close();
        RememberOnce(terminal);
        GoToScreen(terminal, kTodayFocusCode);
    } else if (context.IsMenu()) {
        terminal.menus.ChooseItem(terminal.menus.CurrentItem());
    } else if (context.number == ScreenNumber::kList && context.entryMode == EntryMode::kMenus) {
        OpenChosenStock(terminal);
    }
}

// 0 for what is no number of one or two digits. One with a 0 in front is a quick command.
int TypedItem(const std::string& typed) {
    const bool isItem =
        typed.size() <= 2 && typed[0] != '0' && std::isdigit(typed[0]) && std::isdigit(typed.back());
    return isItem ? common::ParseInt(typed) : 0;
}

void HandleEnter(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    if (context.typed.empty()) return HandleBareEnter(terminal);
    if (context.typed == "0") {
        GoToScreen(terminal, kTopMenuCode);
        ClearTypedCommand(terminal);
    } else if (context.typed == "7777") {
        context.quitRequested = true;
        context.key = kNoKey;
        ClearTypedCommand(terminal);
    } else if (!context.IsMenu() || !terminal.menus.ChooseItem(TypedItem(context.typed))) {
        RunQuickCommand(terminal);
    }
}

// Only one of them is open at a time.
void HandlePopupKey(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    if (context.helpOpen || context.calculatorOpen) return;
    if (context.key == kAltH || context.key == kQuestionMark) {
        context.helpOpen = true;
        context.redraw = false;
        context.daysBackAllowed = false;
        terminal.help.OpenHelpWindow();
    } else if (context.key == kAltJ) {
        context.calculatorOpen = true;
        context.redraw = false;
        terminal.calculator.RunCalculator();
    } else if (context.key == kAltL && terminal.session.user.mode == LoginMode::kRegistered) {
        context.redraw = false;
        terminal.lock.Lock();
    }
}

}  // namespace

void HandleCommonKeys(Terminal& terminal) {
    const ScreenContext& context = terminal.context;
    if (context.dialog != Dialog::kNone) return;
    if (IsCommandCharacter(context, CharOf(context.key))) return TypeCharacter(terminal, CharOf(context.key));
    if (context.wizardOpen) ServeWizard(terminal);
    if (context.key == kEnter) TurnCommandIntoKey(terminal);
    if (const int number = FunctionKeyNumber(context.key)) return HandleFunctionKey(terminal, number);
    switch (context.key) {
        case kEsc:
            return HandleEsc(terminal);
        case kBackspace:
            return RemoveCharacter(terminal);
        case kEnter:
            return HandleEnter(terminal);
        case kAltP:
            return SaveScreenDump(terminal);
        default:
            return HandlePopupKey(terminal);
    }
}

void ClearTypedCommand(Terminal& terminal) {
    if (terminal.context.typed.empty()) return;
    terminal.paint.ClearRect(kTypedField);
    terminal.context.typed.clear();
}

int FunctionKeyNumber(Key key) {
    for (int number = 1; number <= kFunctionKeys; ++number) {
        if (key == FunctionKey(number)) return number;
        if (key == ShiftFunctionKey(number)) return kFunctionKeys + number;
    }
    return 0;
}

}  // namespace terminal
