#include "terminal/core/menus/dispatcher.h"

#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using enum ScreenId;

// By their two top bytes.
struct Codes {
    bool Hold(ScreenCode code) const {
        return code >> 16 >= first && code >> 16 <= last && (withDeeper || (code & 0xFFFF) == 0);
    }

    uint16_t first;
    uint16_t last;
    bool withDeeper;
};

constexpr Codes Exactly(uint16_t first, uint16_t last) { return {first, last, false}; }
constexpr Codes Exactly(uint16_t code) { return Exactly(code, code); }
constexpr Codes Under(uint16_t first, uint16_t last) { return {first, last, true}; }
constexpr Codes Group(int group) { return Under(group << 8, group << 8 | 0xFF); }

bool Always(Terminal&) { return true; }
bool HasPicture(Terminal& terminal) { return ItemOf(terminal.context.code, 2) != 0; }
template <int kMarket>
bool IsOff(Terminal& terminal) {
    return !terminal.tables.IsEnabled(kMarket);
}

constexpr bool kResultCounts = true;

struct Route {
    Codes codes;
    ScreenId screen;
    bool (*applies)(Terminal&) = Always;
    bool resultCounts = false;
};

// The first that applies decides.
constexpr Route kRoutes[] = {
    {Exactly(0x0107), kIndexComposition},
    {Group(kOverviewGroup), kMarketOverview},
    {Exactly(0x0202), kCategoryQuotes},
    {Exactly(0x0203), kBlockQuotes},
    {Exactly(0x0204), kAllQuotes},
    {Exactly(0x02FF), kGivenListQuotes},
    {Group(kQuotePageGroup), kCustomListQuotes},
    {Group(kRealtimeGroup), kRealtime, HasPicture},
    {Under(0x0402, 0x0402), kIndexChart},
    {Group(kChartGroup), kStockChart},
    {Group(kMultiChartGroup), kMultiChart},
    {Group(kRankingGroup), kRanking},
    {Exactly(0x0701, 0x070A), kAnnouncementColumn},
    {Exactly(0x070B), kBondInterest},
    {Exactly(0x070C), kTodayFocus},
    {Exactly(0x070F), kTodayFocus},
    {Group(kFinancialGroup), kFinancialList},
    {Group(kSectorGroup), kSectorAnalysis},
    {Group(kScreeningGroup), kScreening},
    {Exactly(0x0B01), kListSettings, Always, kResultCounts},
    {Exactly(0x0B02), kGeneralSettings, Always, kResultCounts},
    {Exactly(0x0B03), kColourSettings, Always, kResultCounts},
    {Exactly(0x0B04), kIndicatorParamSettings, Always, kResultCounts},
    {Exactly(0x0B05, 0x0B06), kInfoColumnSettings, Always, kResultCounts},
    {Exactly(0x0B07), kAlarmList, Always, kResultCounts},
    {Exactly(0x0B08), kDisplaySettings, Always, kResultCounts},
    {Exactly(0x0B0A, 0x0B0B), kTextFile, Always, kResultCounts},
    {Group(kFeaturedInfoGroup), kInfoColumn},
    {Group(kReportGroup), kReportTable, HasReportTables},
    {Group(kReportGroup), kTextFile},
    {Group(kBrokerInfoGroup), kInfoColumn},
    {Group(kInfoCentreGroup), kInfoCentrePage},
    {Group(kHongKongGroup), kTextFile, IsOff<kHongKong>, kResultCounts},
    {Under(0x1001, 0x1001), kGroupListQuotes},
    {Under(0x1002, 0x1003), kTextFile},
    {Under(0x1004, 0x1008), kHongKongColumn},
    {Group(kFuturesGroup), kTextFile, IsOff<kFutures>, kResultCounts},
    {Under(0x1101, 0x1105), kGroupListQuotes},
    {Group(kFuturesGroup), kFuturesColumn},
    {Group(kTradingGroup), kTextFile, Always, kResultCounts},
    {Exactly(0x5001), kIndexMinutes},
    {Exactly(0x5102), kIndexMinutes},
    {Exactly(0x5103), kIndexPeriodReport},
    {Exactly(0x5004), kTradeDetails},
    {Exactly(0x5105), kPriceTable},
    {Exactly(0x5006), kStockPeriodReport},
    {Exactly(0x5107), kShareChanges},
    {Exactly(0x5208), kCompanyText},
    {Exactly(0x5309), kCompanyFacts},
    {Exactly(0x540A), kStockNews},
    {Exactly(0x7D0B), kTextFile, Always, kResultCounts},
    {Exactly(0x7E0B), kArticle},
    {Exactly(0x7F0C), kLineDrawing},
};

const Route* FindRoute(Terminal& terminal) {
    for (const Route& route : kRoutes)
        if (route.codes.Hold(terminal.context.code) && route.applies(terminal)) return &route;
    return nullptr;
}

// True when the page is new and its work area cleared. Nothing of the page before it may keep Esc from it.
bool BeginPlainPage(Terminal& terminal) {
    ScreenContext& context = terminal.context;
    if (!context.firstEntry) return false;
    context.firstEntry = false;
    context.entryMode = EntryMode::kMenus;
    context.popup = PopupKind::kNone;
    context.dialog = Dialog::kNone;
    context.daysBack = 0;
    terminal.paint.ClearWorkArea();
    return true;
}

void DrawCentred(Painter& paint, int y, std::string_view text, Colour colour) {
    paint.DrawFontText(Centred(y, text, Font::k24), text, Font::k24, colour);
}

void ShowMissingScreen(Terminal& terminal, const ScreenEntry* screen) {
    constexpr int kTitleY = 16;
    constexpr int kTextY = 200;
    if (BeginPlainPage(terminal)) {
        const std::string item = MenuTitle(terminal, terminal.context.code);
        DrawCentred(terminal.paint, kTitleY, item.empty() && screen ? screen->title : item, Colour::kTitle);
        DrawCentred(terminal.paint, kTextY, "本系统无此画面，按Esc键返回", Colour::kText);
    }
    HandleCommonKeys(terminal);
    // The screen that the window leaves may have been a detour.
    if (terminal.context.firstEntry) TakeReturnSlot(terminal);
}

ScreenResult ShowSettingsOnlyOnMain(Terminal& terminal) {
    constexpr Point kNoticePlace{174, 180};
    constexpr Point kPromptPlace{210, 250};
    if (BeginPlainPage(terminal)) {
        terminal.paint.DrawFontText(kNoticePlace, "系统设定仅在主控屏进行", Font::k24, Colour::kText);
        terminal.paint.DrawFontText(kPromptPlace, "按任意键返回", Font::k24, Colour::kText);
    }
    HandleCommonKeys(terminal);
    return terminal.context.firstEntry ? ScreenResult::kDone : ScreenResult::kOnlyOnMain;
}

}  // namespace

ScreenResult Dispatcher::RunScreen() {
    const Key key = terminal_.context.key;
    lastResult_ = lastResult_ == ScreenResult::kOnlyOnMain ? ShowSettingsOnlyOnMain(terminal_) : Dispatch();
    if (key == platform::kEnter || FunctionKeyNumber(key) != 0) ClearTypedCommand(terminal_);
    return lastResult_;
}

ScreenResult Dispatcher::Dispatch() {
    const Route* route = FindRoute(terminal_);
    const auto found = route ? std::ranges::find(screens_, route->screen, &ScreenEntry::id) : screens_.end();
    const ScreenEntry* screen = found == screens_.end() ? nullptr : &*found;
    if (!screen || !screen->entry) {
        ShowMissingScreen(terminal_, screen);
        return ScreenResult::kDone;
    }
    const ScreenResult result = screen->entry();
    if (!route->resultCounts) return ScreenResult::kDone;
    if (result == ScreenResult::kOnlyOnMain) terminal_.context.firstEntry = true;
    return result;
}

}  // namespace terminal
