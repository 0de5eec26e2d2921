// The screens of the program, and which of them serves a code. The screens stand above the core: the program
// lists them.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "terminal/core/menus/list_selector.h"
#include "terminal/core/menus/page.h"

namespace terminal {

// A screen that serves several codes tells them apart by the window's.
enum class ScreenId {
    kMarketOverview,
    kQuotePages,
    kRealtime,
    kIndexChart,
    kStockChart,
    kMultiChart,
    kLineDrawing,
    kRanking,
    kRankingOverview,
    kFinancialList,
    kSectorAnalysis,
    kScreening,
    kReportTable,

    kNewsList,
    kLargeTrades,
    kArticle,
    // The text of a help or a notice.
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

// What the user chooses on the way from the menus to a screen.
struct Choice {
    // By the code. For one without a kind the window has the list of all mainland securities.
    std::optional<SelectorKind> (*list)(ScreenCode code) = nullptr;
    // A security of that list too.
    bool hasStock = false;
};

struct ScreenEntry {
    ScreenId id;
    // At the first visit. It is kept for the run.
    std::function<std::unique_ptr<Page>(Terminal&)> make;
    Choice choice = {};
};

template <class Screen>
std::unique_ptr<Page> Make(Terminal& terminal) {
    return std::make_unique<Screen>(terminal);
}

// Nothing for a menu, and for a code that leads nowhere.
std::optional<ScreenId> FindScreen(Terminal& terminal, ScreenCode code);

}  // namespace terminal
