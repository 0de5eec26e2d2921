#include "terminal/screens.h"

#include "terminal/charts/index_chart.h"
#include "terminal/charts/line_drawing.h"
#include "terminal/charts/market_overview.h"
#include "terminal/charts/multi_chart.h"
#include "terminal/charts/realtime_screen.h"
#include "terminal/charts/stock_chart.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/info/alarms/alarm_list.h"
#include "terminal/info/columns/article_page.h"
#include "terminal/info/columns/large_trades.h"
#include "terminal/info/columns/news_list.h"
#include "terminal/info/columns/stock_news.h"
#include "terminal/info/columns/text_page.h"
#include "terminal/info/screening/screening_page.h"
#include "terminal/info/settings/choice_settings.h"
#include "terminal/info/settings/colour_settings.h"
#include "terminal/info/settings/general_settings.h"
#include "terminal/info/settings/indicator_settings.h"
#include "terminal/info/settings/list_editor.h"
#include "terminal/quotes/pages/financial_list.h"
#include "terminal/quotes/pages/quote_pages.h"
#include "terminal/quotes/pages/ranking_list.h"
#include "terminal/quotes/pages/ranking_overview.h"
#include "terminal/quotes/pages/report_table.h"
#include "terminal/quotes/pages/sector_analysis.h"

namespace terminal {
namespace {

// Of the menus whose items are the self-selected lists, the categories, the blocks, and all securities.
std::optional<SelectorKind> ListKindOfItem(ScreenCode code) {
    constexpr SelectorKind kKinds[] = {SelectorKind::kOwnLists, SelectorKind::kCategories,
                                       SelectorKind::kBlocks};
    const size_t item = ItemOf(code, 1) - 1;
    if (item >= std::size(kKinds)) return {};
    return kKinds[item];
}

// The charts' menu has the indexes behind the self-selected lists.
std::optional<SelectorKind> ListKindOfChartItem(ScreenCode code) {
    const int item = ItemOf(code, 1);
    return ListKindOfItem(MakeCode(kChartGroup, item < kIndexChartItem ? item : item - 1));
}

std::optional<SelectorKind> AllIndexes(ScreenCode) { return SelectorKind::kIndexes; }
std::optional<SelectorKind> Categories(ScreenCode) { return SelectorKind::kCategories; }
std::optional<SelectorKind> OwnLists(ScreenCode) { return SelectorKind::kOwnLists; }
std::optional<SelectorKind> Periods(ScreenCode) { return SelectorKind::kPeriods; }
std::optional<SelectorKind> BlockGroups(ScreenCode) { return SelectorKind::kBlockGroups; }
std::optional<SelectorKind> ScreeningScopes(ScreenCode) { return SelectorKind::kScreeningScopes; }

template <class Screen>
auto MakeWith(const std::shared_ptr<SharedCharts>& charts) {
    return [charts](Terminal& terminal) { return std::make_unique<Screen>(terminal, *charts); };
}

template <class Screen, class Part>
auto MakeWith(const std::shared_ptr<SharedCharts>& charts, Part SharedCharts::*part) {
    return [=](Terminal& terminal) { return std::make_unique<Screen>(terminal, (*charts).*part); };
}

}  // namespace

std::vector<ScreenEntry> ListScreens(Terminal& terminal) {
    using enum ScreenId;
    const auto charts = std::make_shared<SharedCharts>(terminal);
    return {
        {kMarketOverview, "大盘分析", MakeWith<MarketOverview>(charts, &SharedCharts::indexBox)},
        {kQuotePages, "报价分析", Make<QuotePages>, {QuotePages::ListKindOf}},
        {kRealtime,
         "个股即时分析",
         MakeWith<RealtimeScreen>(charts, &SharedCharts::panels),
         {ListKindOfItem, true}},
        {kIndexChart, "指数技术分析", MakeWith<IndexChart>(charts), {AllIndexes}},
        {kStockChart, "技术分析", MakeWith<StockChart>(charts), {ListKindOfChartItem, true}},
        {kMultiChart, "多股同列", Make<MultiChart>, {ListKindOfItem}},
        {kLineDrawing, "画线工具", MakeWith<LineDrawing>(charts, &SharedCharts::ground)},
        {kRanking, "特别报导", Make<RankingList>, {Categories}},
        {kRankingOverview, "特别报导", Make<RankingOverview>, {Categories}},
        {kFinancialList, "基本资料分析", Make<FinancialList>, {ListKindOfItem}},
        {kSectorAnalysis, "板块分析", Make<SectorAnalysis>, {BlockGroups}},
        {kScreening, "智能选股", Make<ScreeningPage>, {ScreeningScopes}},
        {kReportTable, "股市风云榜", Make<ReportTable>},

        {kNewsList, "资讯", Make<NewsList>},
        {kLargeTrades, "大单成交", Make<LargeTrades>},
        {kArticle, "资讯正文", Make<ArticlePage>},
        {kTextFile, "说明", Make<TextPage>},

        {kGeneralSettings, "系统参数设定", Make<GeneralSettings>},
        {kListSettings, "自选股设定", Make<ListEditor>, {OwnLists}},
        {kColourSettings, "颜色设定", Make<ColourSettings>},
        {kIndicatorParamSettings, "指标参数设定", Make<IndicatorSettings>, {Periods}},
        {kInfoColumnSettings, "资讯设定", Make<ChoiceSettings>},
        {kAlarmList, "报警设定", Make<AlarmList>},
        {kDisplaySettings, "开机指标设定", Make<ChoiceSettings>},

        {kIndexMinutes, "指数分时明细"},
        {kTradeDetails, "成交明细"},
        {kPriceTable, "分价表"},
        {kIndexPeriodReport, "指数周期报表"},
        {kStockPeriodReport, "个股周期报表"},
        {kShareChanges, "权息资料"},
        {kCompanyText, "个股基本资料"},
        {kCompanyFacts, "个股财务资料"},
        {kStockNews, "个股资讯", Make<StockNews>},
    };
}

}  // namespace terminal
