// What the menus hold.
#include "terminal/core/menus/menus.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {

// A2h FEh is a blank of double width.
const std::array<const char*, 12> kPeriodNames = {"日    线",       "周    线", "月    线", "季    线",
                                                  "半 年 线",       "年    线", "自设周期", "\xA2\xFE１分钟",
                                                  "\xA2\xFE５分钟", "１５分钟", "３０分钟", "６０分钟"};

namespace {

using Texts = std::vector<std::string>;

// Item n leads to group n.
Texts TopItems(const Terminal& terminal) {
    const InfoMenus& info = terminal.infoMenus;
    return {"大盘分析",       "报价分析",          "个股即时分析", "技术分析",        "多股同列",
            "特别报导",       "公告信息",          "基本资料分析", "板块分析",        "智能选股",
            "系统工具",       info.featured.title, "股市风云榜",   info.broker.title, "Zelvorin信息中心",
            "Zelvorin港股通", "Zelvorin期货专栏",  "委托系统",     "Skarvel技术分析"};
}

// Cut or filled up with empty ones.
Texts Exactly(size_t count, Texts texts) {
    texts.resize(count);
    return texts;
}

template <class Entry>
Texts TextsOf(const std::vector<Entry>& entries, std::string Entry::*text) {
    Texts texts;
    for (const Entry& entry : entries) texts.push_back(entry.*text);
    return texts;
}

// Shanghai's extra category comes behind the menus.
Texts OverviewTitles(const Terminal& terminal) {
    Texts titles = TextsOf(terminal.configuration.overviewMenus, &OverviewMenu::title);
    const ExtraCategoryInfo& extra = terminal.tables.ExtraCategory();
    if (!extra.IsDefined() || extra.name.empty()) return titles;
    titles.resize(ItemOf(kIndexCompositionCode, 1));
    titles.back() = extra.name;
    return titles;
}

Menu OverviewMenuOf(const Terminal& terminal, int number) {
    const auto& menus = terminal.configuration.overviewMenus;
    if (number > std::min<int>(menus.size(), kOverviewMenus)) return {};
    const OverviewMenu& menu = menus[number - 1];
    if (menu.title.starts_with("香港") && terminal.tables.Market(kHongKong).indexCount == 0)
        return {menu.title};
    return {menu.title, TextsOf(menu.items, &OverviewMenu::Item::name)};
}

Texts RealtimePictures(const Terminal& terminal) {
    Texts pictures = {"分时走势图", "买卖力道", "量比指标"};
    if (terminal.tables.IsEnabled(kFutures)) pictures.push_back("持仓量指标");
    if (terminal.session.HasAnyLevel2())
        pictures.insert(pictures.end(), {"Level2走势图一", "Level2走势图二"});
    return pictures;
}

Menu InfoMenuOf(const InfoMenu& menu) {
    return {menu.title, TextsOf(menu.entries, &InfoMenu::Entry::caption)};
}

}  // namespace

Menu MenuOf(const Terminal& terminal, ScreenCode code) {
    const Texts top = TopItems(terminal);
    if (code == kTopMenuCode) {
        const bool hasSibling = terminal.session.switches.siblingMode != SiblingMode::kNone;
        return {terminal.session.site.productTitle, Exactly(hasSibling ? kSiblingGroup : kTradingGroup, top)};
    }
    const int group = GroupOf(code) == kSiblingGroup ? kFuturesGroup : GroupOf(code);
    const int level = LevelOf(code);
    if (group == kOverviewGroup && level == 1) return OverviewMenuOf(terminal, ItemOf(code, 1));

    const MenuCaptions& captions = terminal.configuration.captions;
    const Texts listKinds = {"自选股", "分类股", "板块股", "商品顺序"};
    struct Row {
        int group;
        int level;
        Menu menu;
    };
    const auto titled = [&](int ofGroup, int atLevel, Texts items) {
        return Row{ofGroup, atLevel, {top[ofGroup - 1], std::move(items)}};
    };
    const Row rows[] = {
        titled(kOverviewGroup, 0, OverviewTitles(terminal)),
        titled(kQuotePageGroup, 0, listKinds),
        titled(kRealtimeGroup, 0, listKinds),
        titled(kRealtimeGroup, 1, RealtimePictures(terminal)),
        titled(kChartGroup, 0, {"自选股", "指数类", "分类股", "板块股", "商品顺序"}),
        {kChartGroup, 1, {"分析周期", {kPeriodNames.begin(), kPeriodNames.end()}}},
        titled(kChartGroup, 2, Exactly(42, captions.indicators)),
        titled(kMultiChartGroup, 0, listKinds),
        titled(kRankingGroup, 0, Exactly(23, captions.rankings)),
        titled(kAnnouncementGroup, 0, Exactly(12, captions.announcements)),
        titled(kFinancialGroup, 0, listKinds),
        titled(kScreeningGroup, 0, Exactly(5, captions.screening)),
        titled(kToolsGroup, 0, Exactly(11, captions.tools)),
        {kFeaturedInfoGroup, 0, InfoMenuOf(terminal.infoMenus.featured)},
        titled(kReportGroup, 0, TextsOf(terminal.reportMenu, &ReportEntry::name)),
        {kBrokerInfoGroup, 0, InfoMenuOf(terminal.infoMenus.broker)},
        {kInfoCentreGroup, 0, InfoMenuOf(terminal.infoMenus.centre)},
        titled(kHongKongGroup, 0,
               {"港股通商品报价", "汇率与额度", "休市日历", "宏观要闻", "港股公告", "个股新闻", "大行评级",
                "名家看盘"}),
        titled(kFuturesGroup, 0,
               {"中金股指期货报价", "中金国债期货报价", "上海期货交易所", "大连商品交易所", "郑州商品交易所",
                "中国金融期货资讯"}),
    };
    for (const Row& row : rows)
        if (row.group == group && row.level == level) return row.menu;
    return {};
}

std::string MenuTitle(const Terminal& terminal, ScreenCode code) {
    if (code == kTopMenuCode) return {};
    const Menu menu = MenuOf(terminal, ParentScreenCode(code));
    const int item = ItemOf(code, LevelOf(code));
    return item <= menu.Count() ? menu.items[item - 1] : std::string();
}

int RealtimePictureCount(const Terminal& terminal) {
    return static_cast<int>(RealtimePictures(terminal).size());
}

}  // namespace terminal
