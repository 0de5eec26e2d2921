// For tests: a terminal with the pages of news, texts and large trades.
#pragma once

#include "terminal/core/menus/test_keys.h"
#include "terminal/info/columns/article_page.h"
#include "terminal/info/columns/large_trades.h"
#include "terminal/info/columns/news_list.h"
#include "terminal/info/columns/stock_news.h"
#include "terminal/info/columns/text_page.h"
#include "terminal/info/viewer/test_news.h"

namespace terminal {

constexpr Rect kInfoTitleRow{1, 12, 638, 41};
constexpr Rect kInfoLines{1, 60, 638, 442};

class InfoPagesTest : public KeysTest {
protected:
    InfoPagesTest() {
        using enum ScreenId;
        SetScreens({{kNewsList, Make<NewsList>},
                    {kLargeTrades, Make<LargeTrades>},
                    {kArticle, Make<ArticlePage>},
                    {kTextFile, Make<TextPage>},
                    {kStockNews, Make<StockNews>},
                    {kRealtime, Make<EmptyPage>}});
        terminal.configuration.captions.announcements = {
            "上交所公告", "深交所公告", "创业板公告", "券商信息",   "上交所其它", "深交所其它",
            "财经新闻",   "上证大单",   "深证大单",   "港交所公告", "国债利息",   "信息服务"};
        terminal.infoMenus.channelTitle = "频道";
    }

    std::string Title() { return screen.Text(kInfoTitleRow); }
    std::string Lines() { return screen.Text(kInfoLines); }
};

}  // namespace terminal
