#include "terminal/charts/stock_choice.h"

#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {

void StockChoice::Begin(std::optional<SelectorKind> lists) {
    ScreenContext& context = terminal_.context;
    context.firstEntry = false;
    context.popup = PopupKind::kNone;
    lists_.reset();
    if (context.entryMode != EntryMode::kMenus) return;
    context.entryMode = EntryMode::kChoosing;
    lists_ = lists;
    if (!lists) context.list = kMainlandList;
}

bool StockChoice::Run() {
    ScreenContext& context = terminal_.context;
    if (context.entryMode == EntryMode::kDirect) return true;
    if (lists_) {
        const auto list = terminal_.listSelector.ChooseList(*lists_);
        if (!list) return false;
        context.list = *list;
        lists_.reset();
    }
    HandleCommonKeys(terminal_);
    if (!context.redraw && !context.firstEntry) return false;
    const PickState state = terminal_.stockPicker.RunStockPicker();
    if (context.firstEntry) return false;
    if (state == PickState::kCancelled) ReturnToPreviousScreen(terminal_);
    return state == PickState::kChosen;
}

}  // namespace terminal
