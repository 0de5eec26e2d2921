#include "terminal/charts/realtime_screen.h"

#include <utility>

#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

// The views from the first on that "+" turns through.
constexpr int kBoxViews = 6;
constexpr int kAltFunctionKeys = 10;

// A page about the security, from which Esc leads back here.
struct Detour {
    std::string_view command;
    ScreenCode code;
    // Of the news page.
    std::optional<int> item = {};
};
constexpr Detour kDetours[] = {{"01", 0x50040000}, {"02", 0x51050000},    {"10", kCompanyTextCode},
                               {"11", 0x53090000}, {"15", 0x540A0000, 3}, {"16", 0x540A0000, 2}};

// For keyboards that have digits only.
constexpr std::pair<std::string_view, Key> kKeysOfCommands[] = {
    {"22", kBackquote}, {"114", kShiftLeft}, {"115", kShiftRight}};

std::optional<SelectorKind> ListsOf(ScreenCode code) {
    constexpr SelectorKind kKinds[] = {SelectorKind::kOwnLists, SelectorKind::kCategories,
                                       SelectorKind::kBlocks};
    const size_t item = ItemOf(code, 1) - 1;
    if (item >= std::size(kKinds)) return {};
    return kKinds[item];
}

std::optional<StockRef> FindIndex(const QuoteTables& tables, std::string_view code) {
    for (const StockRef stock : tables.FindAllByCode(code))
        if (stock.IsIndex() && (code.size() == kCodeLength || stock.market == kHongKong)) return stock;
    return {};
}

}  // namespace

RealtimeScreen::RealtimeScreen(Terminal& terminal) : terminal_(terminal), context_(terminal.context) {}

void RealtimeScreen::RunRealtimeScreen() {
    if (context_.firstEntry) {
        isRunning_ = false;
        choice_.Begin(ListsOf(context_.code));
    }
    if (!isRunning_) {
        if (!choice_.Run()) return;
        SetUp();
    }

    PanelCommand command;
    context_.daysBackAllowed = true;
    if (terminal_.saveDialog.IsOpen())
        terminal_.saveDialog.Run();
    else if (context_.key != kNoKey)
        HandleRealtimeKeys(command);
    if (context_.firstEntry) return Leave();

    const bool turnsPages = context_.turnsPages && context_.redraw && !context_.wizardOpen;
    if (pageTimer_.IsDueWhile(turnsPages, terminal_.settings.config.pageTurnSeconds))
        TurnPage(Step::kForward, command);
    Draw(command);
}

void RealtimeScreen::SetUp() {
    isRunning_ = true;
    context_.entryMode = EntryMode::kMenus;
    context_.overlayStock = {};
    context_.daysBack = 0;
    days_ = {};
    stocks_ = terminal_.lists.BuildStockList(context_.list);
    position_ = PositionInList(stocks_, context_.stock);
    // An index of the extra category has no ticks.
    boxView_ = terminal_.tables.ExtraCategory().Holds(context_.stock) ? BoxView::kMainIndex : BoxView::kTicks;
    pageTimer_.Stop();
    Overlay({});
}

void RealtimeScreen::Leave() {
    context_.daysBack = 0;
    context_.daysBackAllowed = false;
    context_.turnsPages = false;
    context_.popup = PopupKind::kNone;
}

void RealtimeScreen::HandleRealtimeKeys(PanelCommand& command) {
    const bool isBareEnter = context_.key == kEnter && context_.typed.empty();
    if (isBareEnter && ShowsSectors() && box_.ChosenList() && terminal_.notice.Kind() == NoticeKind::kNone)
        return OpenBlockListScreen(terminal_, *box_.ChosenList() - CustomListNumber(0, 0));

    HandleCommonKeys(terminal_);
    if (context_.firstEntry) return;
    if (context_.key == kEnter)
        HandleTypedCommand(command);
    else
        HandleKey(WithoutKeypad(context_.key), command);
}

void RealtimeScreen::HandleKey(Key key, PanelCommand& command) {
    const auto step = [key](Key back) { return key == back ? Step::kBack : Step::kForward; };
    switch (key) {
        case kEsc:
            if (!trend_.ShowsCursor()) return ShowDays({});
            command.cursor = CursorCommand::kHide;
            return;
        case kHome:
        case kEndKey:
            if (!trend_.ShowsCursor()) return SwitchPicture(step(kHome));
            command.cursor = key == kHome ? CursorCommand::kFirst : CursorCommand::kLast;
            return;
        case kSlash:
        case kStar:
            return SwitchPicture(step(kSlash));
        case kLeft:
        case kRight:
            command.cursor = key == kLeft ? CursorCommand::kBack : CursorCommand::kForward;
            return;
        case kUp:
        case kDown:
            return HandleUpDown(step(kUp), command);
        case kPageUp:
        case kPageDown:
            return TurnPage(step(kPageUp), command);
        case kCtrlLeft:
        case kCtrlRight:
            command.brokerCell = step(kCtrlLeft);
            return;
        case kShiftLeft:
            if (HasOlderDay()) ShowDays({days_.earlier, days_.offset + 1});
            return;
        case kShiftRight:
            return ShowDays({days_.earlier, std::max(days_.offset - 1, 0)});
        case kPlus:
            return HandlePlus(command);
        case kMinus:
            context_.turnsPages = !context_.turnsPages;
            return;
        case kTab:
            command.togglesView = true;
            return;
        case kBackquote:
            command.turnsPanelPage = true;
            return;
        case kAltD:
            return TellIfNotSaved(terminal_, terminal_.customLists.RemoveFromCustomList(context_.stock, 0));
        case kAltZ:
            if (!terminal_.tables.ExtraCategory().Holds(context_.stock))
                terminal_.saveDialog.Open(SaveToCustomListDialog::Subject::kStock);
            return;
    }
    for (int day = 1; day <= std::min<int>(kAltFunctionKeys, terminal_.settings.config.textPageCount); ++day)
        if (key == AltFunctionKey(day)) ShowDays({0, day});
}

void RealtimeScreen::HandleTypedCommand(PanelCommand& command) {
    const std::string& typed = context_.typed;
    if (typed == "05" || (typed.empty() && days_ == TrendDays{} && !trend_.ShownMark())) return OpenChart();
    if (typed == "09") command.cursor = CursorCommand::kToggle;
    for (const auto& [text, key] : kKeysOfCommands)
        if (typed == text) return HandleKey(key, command);
    for (const Detour& detour : kDetours) {
        if (typed != detour.command) continue;
        StoreReturnSlot(terminal_);
        RememberScreen(terminal_);
        GoToScreen(terminal_, detour.code);
        context_.period = detour.item.value_or(context_.period);
    }
}

void RealtimeScreen::HandleUpDown(Step step, PanelCommand& command) {
    if (ShowsSectors()) {
        command.sectorRow = step;
        return;
    }
    const int earlier = days_.earlier + static_cast<int>(step);
    const bool isThere =
        step == Step::kBack ? earlier >= 0 : earlier <= TrendDays::kMostEarlier && HasOlderDay();
    if (isThere && context_.stock.market != kFutures) ShowDays({earlier, days_.offset});
}

void RealtimeScreen::HandlePlus(PanelCommand& command) {
    const std::string code = context_.typed;
    ClearTypedCommand(terminal_);
    if (code.size() < kHongKongCodeLength) {
        boxView_ = static_cast<BoxView>(Stepped(static_cast<int>(boxView_), Step::kForward, kBoxViews));
        command.turnsBox = true;
        return;
    }
    if (days_ != TrendDays{}) return;
    // The wizard has chosen already, and a choice that is no index ends the overlay.
    if (!terminal_.settings.config.wizardOff)
        Overlay(context_.overlayStock.IsIndex() ? std::optional(context_.overlayStock) : std::nullopt);
    else if (const auto index = FindIndex(terminal_.tables, code))
        Overlay(index);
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

void RealtimeScreen::TurnPage(Step step, PanelCommand& command) {
    if (trend_.ShownMark()) {
        command.articlePage = step;
        return;
    }
    const int count = static_cast<int>(stocks_.size());
    for (int tried = 0; tried < count; ++tried) {
        position_ = Stepped(position_, step, count);
        if (stocks_[position_].IsIndex()) continue;
        context_.stock = stocks_[position_];
        isPageDue_ = true;
        return;
    }
}

void RealtimeScreen::Overlay(std::optional<StockRef> index) {
    trend_.SetOverlay(index);
    isPageDue_ = true;
}

// The series of the third area are today's alone.
void RealtimeScreen::ShowDays(TrendDays days) {
    const TrendKind kind = trend_.Layout().kind;
    if (days == days_ || (kind != TrendKind::kPlain && kind != TrendKind::kBrokerGrid)) return;
    days_ = days;
    context_.daysBack = days.earlier + days.offset;
    Overlay({});
}

bool RealtimeScreen::HasOlderDay() const {
    const BackupDates& dates = terminal_.side.backupDates[context_.stock.market];
    const int shown = days_.earlier + days_.offset;
    return shown < terminal_.settings.config.textPageCount && shown < std::ssize(dates) && dates[shown] > 0;
}

void RealtimeScreen::Draw(PanelCommand& command) {
    if (context_.redraw) DrawTrend(command);
    wasCovered_ = !context_.redraw;
    if (isPageDue_) return;

    const bool isBoxFree = !context_.wizardOpen && !context_.helpOpen && !trend_.ShownMark();
    if (isBoxFree && !wasBoxFree_) command.level = DrawLevel::kFull;
    wasBoxFree_ = isBoxFree;
    // The five levels lie beside all pop-ups, and go on following the quote.
    if (panels_ == PanelSet::kFiveLevels)
        DrawFiveLevels(command, isBoxFree);
    else if (context_.redraw)
        DrawTenLevels(command, isBoxFree);
}

void RealtimeScreen::DrawTrend(PanelCommand& command) {
    if (std::exchange(isPageDue_, false) || wasCovered_) {
        const RealtimePicture picture = PictureOf(terminal_, context_.code, context_.stock);
        trend_.SetLayout(picture.layout);
        panels_ = picture.panels;
        terminal_.paint.ClearWorkArea();
        command.level = DrawLevel::kFull;
    }
    trend_.DrawStockTrendPicture(command, context_.stock, days_);
    context_.popup = trend_.ShowsCursor() ? PopupKind::kOwn : PopupKind::kNone;
}

void RealtimeScreen::DrawFiveLevels(PanelCommand& command, bool isBoxFree) {
    const StockRef stock = context_.stock;
    if (isBoxFree) box_.DrawRightQuoteBox(command, stock, boxView_);
    if (terminal_.tables.Category(stock).isFuturesStyle)
        futures_.DrawFuturesPanel(command, stock);
    else
        fiveLevels_.DrawFiveLevelQuotePanel(command, stock);
}

void RealtimeScreen::DrawTenLevels(PanelCommand& command, bool isBoxFree) {
    const StockRef stock = context_.stock;
    if (isBoxFree) ticks_.DrawTradeTicksPanel(command, stock);
    tenLevels_.DrawQuotePanel(command, stock, trend_.Layout().frame.bottom,
                              isBoxFree ? TenLevelPanel::Height::kFull : TenLevelPanel::Height::kShort);
    if (panels_ == PanelSet::kTenLevelsAndQueues) queues_.DrawOrderQueuePanel(command, stock);
    terminal_.tables.TakeChange(stock, kWindowChange);
}

}  // namespace terminal
