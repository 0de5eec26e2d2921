#include "terminal/info/columns/text_page.h"

#include <algorithm>

#include "common/text.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr ScreenCode kOperationCode = MakeCode(kToolsGroup, 10);
constexpr ScreenCode kNewFunctionsCode = MakeCode(kToolsGroup, 11);
constexpr ScreenCode kExchangeRatesCode = MakeCode(kHongKongGroup, 2);
constexpr ScreenCode kHolidaysCode = MakeCode(kHongKongGroup, 3);

struct TextFile {
    std::string title;
    std::string path;
};

TextFile FindReportExplanation(const Terminal& terminal) {
    const int number = terminal.context.item;
    const auto report = std::ranges::find(terminal.reportMenu, number, &ReportEntry::number);
    return {(report == terminal.reportMenu.end() ? "" : report->name) + "报表说明",
            DataPath(common::Format("ZADA\\HDBB\\HBH%04d.TXT", number))};
}

// A group has one notice for all its items.
TextFile FindNotice(const Terminal& terminal, int group) {
    const bool hasService = TextIn(terminal.settings.config.provider) == kReportProvider;
    const char* name = "";
    if (group == kReportGroup) name = hasService ? "FYBAD.TXT" : "NONEJW.TXT";
    if (group == kFuturesGroup) name = "GZQHAD.TXT";
    if (group == kTradingGroup) name = "WTAD.TXT";
    return {MenuTitle(terminal, MakeCode(group)), *name ? OwnConfigPath(name) : ""};
}

TextFile FindTextFile(const Terminal& terminal) {
    const ScreenCode code = terminal.context.code;
    if (code == kReportExplanationCode) return FindReportExplanation(terminal);
    const std::pair<ScreenCode, std::string> files[] = {
        {kOperationCode, RootPath("SYSCFG\\HELP\\RUKOPER.HLP")},
        {kNewFunctionsCode, RootPath("SYSCFG\\HELP\\NEWFUNC.HLP")},
        {kExchangeRatesCode, DataPath("REALTIME\\HKSE\\ExchAmt.TXT")},
        {kHolidaysCode, DataPath("REALTIME\\HKSE\\HOLIDAY.TXT")}};
    for (const auto& [ofCode, path] : files)
        if (code == ofCode) return {MenuTitle(terminal, code), path};
    return FindNotice(terminal, GroupOf(code));
}

}  // namespace

ArticlePage::Article TextPage::FindArticle() const {
    const auto [title, path] = FindTextFile(terminal_);
    return {title, {path}};
}

bool TextPage::TakeKey(Key key, std::string_view typed) {
    if (GroupOf(terminal_.context.code) == kHongKongGroup || IsForEveryPage(key)) return false;
    HandleKey(key, typed);
    return true;
}

}  // namespace terminal
