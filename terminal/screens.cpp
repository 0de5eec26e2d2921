#include "terminal/screens.h"

#include <memory>

#include "terminal/charts/realtime_screen.h"
#include "terminal/quotes/pages/financial_list.h"
#include "terminal/quotes/pages/quote_pages.h"
#include "terminal/quotes/pages/sector_analysis.h"

namespace terminal {

std::vector<ScreenEntry> MakeScreens(Terminal& terminal) {
    using enum ScreenId;
    const auto pages = std::make_shared<QuotePages>(terminal);
    const auto realtime = std::make_shared<RealtimeScreen>(terminal);
    const auto figures = std::make_shared<FinancialList>(terminal);
    const auto sectors = std::make_shared<SectorAnalysis>(terminal);
    return {
        {kMarketOverview, "大盘分析"},
        {kIndexComposition, "指数成份", EntryOf(pages, &QuotePages::RunIndexCompositionScreen)},
        {kCustomListQuotes, "自选股", EntryOf(pages, &QuotePages::RunCustomListQuotePage)},
        {kCategoryQuotes, "分类股", EntryOf(pages, &QuotePages::RunCategoryQuotePage)},
        {kBlockQuotes, "板块股", EntryOf(pages, &QuotePages::RunBlockQuotePage)},
        {kAllQuotes, "商品顺序", EntryOf(pages, &QuotePages::RunAllQuotePage)},
        {kGivenListQuotes, "报价分析", EntryOf(pages, &QuotePages::RunGivenListQuotePage)},
        {kGroupListQuotes, "商品报价", EntryOf(pages, &QuotePages::RunGroupListScreen)},
        {kRealtime, "个股即时分析", EntryOf(realtime, &RealtimeScreen::RunRealtimeScreen)},
        {kIndexChart, "指数技术分析"},
        {kStockChart, "技术分析"},
        {kMultiChart, "多股同列"},
        {kLineDrawing, "画线工具"},
        {kRanking, "特别报导"},
        {kFinancialList, "基本资料分析", EntryOf(figures, &FinancialList::RunFinancialListScreen)},
        {kSectorAnalysis, "板块分析", EntryOf(sectors, &SectorAnalysis::RunSectorAnalysisScreen)},
        {kScreening, "智能选股"},
        {kReportTable, "股市风云榜"},

        {kAnnouncementColumn, "公告信息"},
        {kBondInterest, "国债利息"},
        {kTodayFocus, "今日焦点"},
        {kInfoColumn, "资讯"},
        {kInfoCentrePage, "Zelvorin信息中心"},
        {kHongKongColumn, "港股资讯"},
        {kFuturesColumn, "期货资讯"},
        {kArticle, "资讯正文"},
        {kTextFile, "说明"},

        {kGeneralSettings, "系统参数设定"},
        {kListSettings, "自选股设定"},
        {kColourSettings, "颜色设定"},
        {kIndicatorParamSettings, "指标参数设定"},
        {kInfoColumnSettings, "资讯设定"},
        {kAlarmList, "报警设定"},
        {kDisplaySettings, "开机指标设定"},

        {kIndexMinutes, "指数分时明细"},
        {kTradeDetails, "成交明细"},
        {kPriceTable, "分价表"},
        {kIndexPeriodReport, "指数周期报表"},
        {kStockPeriodReport, "个股周期报表"},
        {kShareChanges, "权息资料"},
        {kCompanyText, "个股基本资料"},
        {kCompanyFacts, "个股财务资料"},
        {kStockNews, "个股资讯"},
    };
}

}  // namespace terminal
