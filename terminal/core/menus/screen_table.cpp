#include "terminal/core/menus/screen_table.h"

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

bool Always(Terminal&, ScreenCode) { return true; }
bool HasPicture(Terminal&, ScreenCode code) { return ItemOf(code, 2) != 0; }
bool HasReports(Terminal& terminal, ScreenCode) { return HasReportTables(terminal); }
template <int kMarket>
bool IsOff(Terminal& terminal, ScreenCode) {
    return !terminal.tables.IsEnabled(kMarket);
}

struct Route {
    Codes codes;
    ScreenId screen;
    bool (*applies)(Terminal&, ScreenCode) = Always;
};

// The first that applies decides.
constexpr Route kRoutes[] = {
    {Exactly(0x0107), kQuotePages},
    {Group(kOverviewGroup), kMarketOverview},
    {Group(kQuotePageGroup), kQuotePages},
    {Group(kRealtimeGroup), kRealtime, HasPicture},
    {Under(0x0402, 0x0402), kIndexChart},
    {Group(kChartGroup), kStockChart},
    {Group(kMultiChartGroup), kMultiChart},
    {Under(0x060B, 0x060B), kRankingOverview},
    {Group(kRankingGroup), kRanking},
    {Exactly(0x0708, 0x0709), kLargeTrades},
    {Exactly(0x070B), kArticle},
    {Exactly(0x0701, 0x070C), kNewsList},
    {Exactly(0x070F), kNewsList},
    {Group(kFinancialGroup), kFinancialList},
    {Group(kSectorGroup), kSectorAnalysis},
    {Group(kScreeningGroup), kScreening},
    {Exactly(0x0B01), kListSettings},
    {Exactly(0x0B02), kGeneralSettings},
    {Exactly(0x0B03), kColourSettings},
    {Exactly(0x0B04), kIndicatorParamSettings},
    {Exactly(0x0B05, 0x0B06), kInfoColumnSettings},
    {Exactly(0x0B07), kAlarmList},
    {Exactly(0x0B08), kDisplaySettings},
    {Exactly(0x0B0A, 0x0B0B), kTextFile},
    {Group(kFeaturedInfoGroup), kNewsList},
    {Group(kReportGroup), kReportTable, HasReports},
    {Group(kReportGroup), kTextFile},
    {Group(kBrokerInfoGroup), kNewsList},
    {Group(kInfoCentreGroup), kArticle},
    {Group(kHongKongGroup), kTextFile, IsOff<kHongKong>},
    {Under(0x1001, 0x1001), kQuotePages},
    {Under(0x1002, 0x1003), kTextFile},
    {Under(0x1004, 0x1008), kNewsList},
    {Group(kFuturesGroup), kTextFile, IsOff<kFutures>},
    {Under(0x1101, 0x1105), kQuotePages},
    {Group(kFuturesGroup), kNewsList},
    {Group(kTradingGroup), kTextFile},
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
    {Exactly(0x7D0B), kTextFile},
    {Exactly(0x7E0B), kArticle},
    {Exactly(0x7F0C), kLineDrawing},
};

}  // namespace

std::optional<ScreenId> FindScreen(Terminal& terminal, ScreenCode code) {
    for (const Route& route : kRoutes)
        if (route.codes.Hold(code) && route.applies(terminal, code)) return route.screen;
    return {};
}

}  // namespace terminal
