#include "terminal/core/menus/picking.h"

#include "terminal/core/menus/common_keys.h"
#include "terminal/core/terminal.h"

namespace terminal {

void BeginPicking(Terminal& terminal, PopupKind kind) {
    constexpr int kPickingHint = 0;
    terminal.context.popup = kind;
    terminal.paint.ClearWorkArea();
    terminal.bottomLine.ShowHint(kPickingHint);
}

void EndPicking(Terminal& terminal, PopupKind kind) {
    if (terminal.context.popup == kind) terminal.context.popup = PopupKind::kNone;
}

PickState StateAfterKey(Terminal& terminal, Key key) {
    if (key == platform::kEsc) return PickState::kCancelled;
    if (key != platform::kEnter) return PickState::kOpen;
    if (!terminal.context.typed.empty()) {
        ClearTypedCommand(terminal);
        return PickState::kOpen;
    }
    terminal.context.key = kNoKey;
    return PickState::kChosen;
}

}  // namespace terminal
