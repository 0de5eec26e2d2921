// Hands each pass to the screen of the window's code. The screens stand above the core: the program lists
// them.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace terminal {

struct Terminal;

enum class ScreenResult { kDone = 0, kOnlyOnMain = -2, kRestart = -3 };

// Where one serves several codes, it tells them apart by the window's.
enum class ScreenId : int {
    kMarketOverview,
    kIndexComposition,
    kCustomListQuotes,
    kCategoryQuotes,
    kBlockQuotes,
    kAllQuotes,
    kGivenListQuotes,
    kGroupListQuotes,
    kRealtime,
    kIndexChart,
    kStockChart,
    kMultiChart,
    kLineDrawing,
    kRanking,
    kFinancialList,
    kSectorAnalysis,
    kScreening,
    kReportTable,

    kAnnouncementColumn,
    kBondInterest,
    kTodayFocus,
    // Of the featured and the broker's news.
    kInfoColumn,
    kInfoCentrePage,
    kHongKongColumn,
    kFuturesColumn,
    kArticle,
    kTextFile,

    kGeneralSettings,
    kListSettings,
    kColourSettings,
    kIndicatorParamSettings,
    kInfoColumnSettings,
    kAlarmList,
    kDisplaySettings,

    // By one minute and by five.
    kIndexMinutes,
    kTradeDetails,
    kPriceTable,
    kIndexPeriodReport,
    kStockPeriodReport,
    kShareChanges,
    kCompanyText,
    kCompanyFacts,
    kStockNews,
};

struct ScreenEntry {
    ScreenId id;
    // Shown while it has no entry.
    std::string title;
    // Called once a pass. Sets itself up while the context's first-entry flag is set, and offers every key to
    // HandleCommonKeys. A command that was entered is cleared behind it.
    std::function<ScreenResult()> entry = {};
};

// The entry of a screen whose result is always kDone. It keeps the pointer, plain or shared.
template <class Pointer, class Screen>
std::function<ScreenResult()> EntryOf(Pointer screen, void (Screen::*run)()) {
    return [screen, run] {
        (*screen.*run)();
        return ScreenResult::kDone;
    };
}

class Dispatcher {
public:
    explicit Dispatcher(Terminal& terminal) : terminal_(terminal) {}

    void SetScreens(std::vector<ScreenEntry> screens) { screens_ = std::move(screens); }
    // A code without an entry shows its title and has the common keys. Only the results of the settings and
    // of some text files count; after kOnlyOnMain a notice stands in for the screen until the window leaves.
    ScreenResult RunScreen();

private:
    ScreenResult Dispatch();

    Terminal& terminal_;
    std::vector<ScreenEntry> screens_;
    ScreenResult lastResult_ = ScreenResult::kDone;
};

}  // namespace terminal
