#include "terminal/charts/trend_walk.h"

#include <utility>

#include "terminal/charts/shared_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"
#include "terminal/info/columns/stock_news.h"

namespace terminal {
namespace {

using namespace platform;

constexpr int kAltFunctionKeys = 10;

}  // namespace

void TrendWalk::Begin() {
    days_ = {};
    command_ = {};
    picture_.SetOverlay({});
}

void TrendWalk::Overlay(std::optional<StockRef> index) {
    picture_.SetOverlay(index);
    terminal_.dispatcher.DrawAnew();
}

bool TrendWalk::TakeEsc() {
    if (picture_.ShowsCursor()) return MoveCursor(CursorCommand::kHide);
    const bool showsToday = days_ == TrendDays{};
    ShowDays({});
    return !showsToday;
}

bool TrendWalk::HandleKey(Key key) {
    switch (key) {
        case kLeft:
            return MoveCursor(CursorCommand::kBack);
        case kRight:
            return MoveCursor(CursorCommand::kForward);
        case kHome:
            return picture_.ShowsCursor() && MoveCursor(CursorCommand::kFirst);
        case kEndKey:
            return picture_.ShowsCursor() && MoveCursor(CursorCommand::kLast);
        case kTab:
            command_.togglesView = true;
            return true;
        case kUp:
        case kDown:
            AddDay(key == kUp ? Step::kBack : Step::kForward);
            return true;
        case kShiftLeft:
            if (HasOlderDay()) ShowDays({days_.earlier, days_.offset + 1});
            return true;
        case kShiftRight:
            ShowDays({days_.earlier, std::max(days_.offset - 1, 0)});
            return true;
    }
    for (int day = 1; day <= std::min<int>(kAltFunctionKeys, terminal_.settings.config.textPageCount); ++day)
        if (key == AltFunctionKey(day)) {
            ShowDays({0, day});
            return true;
        }
    return false;
}

void TrendWalk::HandleCommand(std::string_view typed) {
    const MessageIndexItem* const mark = picture_.ShownMark();
    if (typed.empty() && mark) {
        OpenNewsOfMark(terminal_, *mark);
    } else if (typed.empty() || typed == "05") {
        RememberOnce(terminal_);
        JumpToScreen(terminal_, ChartRealtimeSwitchCode(terminal_, terminal_.context.code));
    } else if (typed == "09") {
        MoveCursor(CursorCommand::kToggle);
    } else if (!HandleKey(KeyOfCommand(typed))) {
        TakeDetour(terminal_, typed);
    }
}

PanelCommand TrendWalk::TakeCommand(Due due) {
    PanelCommand command = std::exchange(command_, {});
    if (due == Due::kAll) command.level = DrawLevel::kFull;
    return command;
}

// The series of a third area are today's alone.
void TrendWalk::ShowDays(TrendDays days) {
    if (days == days_ || picture_.Layout().thirdRows.count > 0) return;
    days_ = days;
    Overlay({});
}

bool TrendWalk::MoveCursor(CursorCommand command) {
    command_.cursor = command;
    return true;
}

void TrendWalk::AddDay(Step step) {
    const int earlier = days_.earlier + static_cast<int>(step);
    const bool isThere =
        step == Step::kBack ? earlier >= 0 : earlier <= TrendDays::kMostEarlier && HasOlderDay();
    if (isThere && terminal_.context.stock.market != kFutures) ShowDays({earlier, days_.offset});
}

bool TrendWalk::HasOlderDay() const {
    const BackupDates& dates = terminal_.side.backupDates[terminal_.context.stock.market];
    const int shown = days_.earlier + days_.offset;
    return shown < terminal_.settings.config.textPageCount && shown < std::ssize(dates) && dates[shown] > 0;
}

}  // namespace terminal
