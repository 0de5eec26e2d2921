#include "terminal/charts/realtime_screen.h"

#include <utility>

#include "terminal/charts/realtime_pictures.h"
#include "terminal/charts/shared_keys.h"
#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

constexpr int kAltFunctionKeys = 10;

}  // namespace

RealtimeScreen::RealtimeScreen(Terminal& terminal) : terminal_(terminal), context_(terminal.context) {}

void RealtimeScreen::Enter(Entry) {
    context_.overlayStock = {};
    days_ = {};
    command_ = {};
    list_.UseStocks(terminal_.lists.BuildStockList(context_.list));
    // An index of the extra category has no ticks.
    panels_.SetView(terminal_.tables.ExtraCategory().Holds(context_.stock) ? BoxView::kMainIndex
                                                                           : BoxView::kTicks);
    trend_.SetOverlay({});
}

bool RealtimeScreen::TakeKey(Key key, std::string_view typed) {
    if (key == kEnter) return typed.empty() && OpenChosenSector(terminal_, panels_);
    if (key != kEsc) return false;
    if (trend_.ShowsCursor()) {
        command_.cursor = CursorCommand::kHide;
        return true;
    }
    const bool showsToday = days_ == TrendDays{};
    ShowDays({});
    return !showsToday;
}

void RealtimeScreen::HandleKey(Key key, std::string_view typed) {
    key = WithoutKeypad(key);
    const auto step = [key](Key back) { return key == back ? Step::kBack : Step::kForward; };
    switch (key) {
        case kEnter:
            return HandleCommand(typed);
        case kHome:
        case kEndKey:
            if (!trend_.ShowsCursor()) return SwitchPicture(step(kHome));
            command_.cursor = key == kHome ? CursorCommand::kFirst : CursorCommand::kLast;
            return;
        case kSlash:
        case kStar:
            return SwitchPicture(step(kSlash));
        case kLeft:
        case kRight:
            command_.cursor = key == kLeft ? CursorCommand::kBack : CursorCommand::kForward;
            return;
        case kUp:
        case kDown:
            return HandleUpDown(step(kUp));
        case kPageUp:
        case kPageDown:
            return list_.Turn(step(kPageUp));
        case kCtrlLeft:
        case kCtrlRight:
            command_.brokerCell = step(kCtrlLeft);
            return;
        case kShiftLeft:
            if (HasOlderDay()) ShowDays({days_.earlier, days_.offset + 1});
            return;
        case kShiftRight:
            return ShowDays({days_.earlier, std::max(days_.offset - 1, 0)});
        case kPlus:
            return HandlePlus(typed);
        case kMinus:
            context_.turnsPages = !context_.turnsPages;
            return;
        case kTab:
            command_.togglesView = true;
            return;
        case kBackquote:
            command_.turnsPanelPage = true;
            return;
    }
    if (HandleOwnListKey(terminal_, key)) return;
    for (int day = 1; day <= std::min<int>(kAltFunctionKeys, terminal_.settings.config.textPageCount); ++day)
        if (key == AltFunctionKey(day)) ShowDays({0, day});
}

void RealtimeScreen::HandleCommand(std::string_view typed) {
    if (typed == "05" || (typed.empty() && days_ == TrendDays{} && !trend_.ShownMark())) return OpenChart();
    if (typed == "09") command_.cursor = CursorCommand::kToggle;
    if (const Key key = KeyOfCommand(typed); key != kNoKey) return HandleKey(key, {});
    TakeDetour(terminal_, typed);
}

void RealtimeScreen::HandleUpDown(Step step) {
    if (panels_.ShowsSectors()) {
        command_.sectorRow = step;
        return;
    }
    const int earlier = days_.earlier + static_cast<int>(step);
    const bool isThere =
        step == Step::kBack ? earlier >= 0 : earlier <= TrendDays::kMostEarlier && HasOlderDay();
    if (isThere && context_.stock.market != kFutures) ShowDays({earlier, days_.offset});
}

void RealtimeScreen::HandlePlus(std::string_view code) {
    ClearTypedCommand(terminal_);
    if (code.size() < kHongKongCodeLength) {
        command_.turnsBox = true;
        return;
    }
    if (days_ != TrendDays{}) return;
    // The wizard has chosen already, and a choice that is no index ends the overlay.
    if (!terminal_.settings.config.wizardOff)
        return Overlay(context_.overlayStock.IsIndex() ? std::optional(context_.overlayStock) : std::nullopt);
    const auto found = FindOverlays(terminal_, code);
    const auto index = std::ranges::find_if(found, &StockRef::IsIndex);
    if (index != found.end()) Overlay(*index);
}

void RealtimeScreen::OpenChart() {
    RememberOnce(terminal_);
    JumpToScreen(terminal_, ChartRealtimeSwitchCode(terminal_, context_.code), ScreenNumber::kStockChart);
}

void RealtimeScreen::SwitchPicture(Step step) {
    JumpToScreen(terminal_, step == Step::kBack
                                ? PreviousPictureCode(terminal_, context_.code)
                                : NextPictureCode(terminal_, context_.code, context_.stock.market));
}

void RealtimeScreen::Overlay(std::optional<StockRef> index) {
    trend_.SetOverlay(index);
    terminal_.dispatcher.DrawAnew();
}

// The series of the third area are today's alone.
void RealtimeScreen::ShowDays(TrendDays days) {
    const TrendKind kind = trend_.Layout().kind;
    if (days == days_ || (kind != TrendKind::kPlain && kind != TrendKind::kBrokerGrid)) return;
    days_ = days;
    Overlay({});
}

bool RealtimeScreen::HasOlderDay() const {
    const BackupDates& dates = terminal_.side.backupDates[context_.stock.market];
    const int shown = days_.earlier + days_.offset;
    return shown < terminal_.settings.config.textPageCount && shown < std::ssize(dates) && dates[shown] > 0;
}

void RealtimeScreen::Draw(Due due) {
    PanelCommand command = std::exchange(command_, {});
    const StockRef stock = context_.stock;
    if (due == Due::kAll) {
        const RealtimePicture picture = PictureOf(terminal_, context_.code, stock);
        trend_.SetLayout(picture.layout);
        panels_.SetPanels(picture.panels, picture.layout.frame.bottom);
        command.level = DrawLevel::kFull;
    }
    trend_.DrawStockTrendPicture(command, stock, days_);
    panels_.Draw(command, stock);
}

}  // namespace terminal
