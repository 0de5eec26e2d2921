// What the parts of one market share. Owned by its CMarketData and used by the market's thread; other threads
// get the published objects.
#pragma once

#include <cstdint>

#include "transcoder/market/day/categories.h"
#include "transcoder/market/day/market_day.h"
#include "transcoder/market/day/pacing.h"
#include "transcoder/market/day/published.h"
#include "transcoder/market/day/realtime_files.h"
#include "transcoder/market/day/trend_clock.h"
#include "transcoder/market/source/host.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {

// With a separator at its end.
inline std::string HistoryFolderOf(const EngineSettings& settings, int market) {
    return settings.DATA + "\\" + common::MarketFolder(common::kHistoryTree, market) + "\\";
}
// The path of a file in the market's history folder, with the market's extension.
inline std::string HistoryPathOf(const EngineSettings& settings, int market, std::string_view name) {
    return settings.DATA + "\\" + common::MarketFilePath(common::kHistoryTree, market, name);
}

struct MarketContext {
    MarketContext(MarketHost& engine, int marketIndex)
        : host(engine), market(marketIndex), names(NamesOf(marketIndex)), files(engine, marketIndex) {}

    MarketHost& host;
    const int market;
    const MarketNames& names;
    Pacing pacing;
    RealtimeFiles files;

    // From this date on the day follows category 6 (Shanghai and Shenzhen); by default never.
    uint32_t HGDELAYDATE = 0xFFFFFFFF;
    // The day's files are made afresh, not reloaded. Settled by the test at the opening and by a failed
    // initialisation, cleared by a successful one.
    bool needsFullInit = false;
    // The next test asks for files made afresh, whatever there are: on request and after a failure.
    bool mustBeginAfresh = false;

    Published<const CategoryTable> categories;
    Published<MarketDay> day;
    TrendClock clock;
    // Listed funds whose quotes come in another price unit; null until the market is told of them.
    Published<const CCodeQuickSearch> flofCodes;

    std::string HistoryFolder() const { return HistoryFolderOf(host.settings, market); }
    std::string HistoryPath(std::string_view name) const {
        return HistoryPathOf(host.settings, market, name);
    }
    std::string HistoryTablePath(std::string_view name) const {
        return host.settings.DATA + "\\" + common::MarketTablePath(market, name);
    }
    void ShowStateText(std::string_view text) const { host.SetMarketStatus(market + 1, text); }
};

}  // namespace transcoder
