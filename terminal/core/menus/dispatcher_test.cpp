#include "terminal/core/menus/dispatcher.h"

#include "terminal/core/menus/test_keys.h"

namespace terminal {
namespace {

class DispatcherTest : public KeysTest {
protected:
    using enum ScreenId;

    // Screens that only note that they were called.
    void ListAllScreens() {
        std::vector<ScreenEntry> screens;
        for (int number = 0; number <= static_cast<int>(kStockNews); ++number)
            screens.push_back({ScreenId{number}, "", [this, number] {
                                   called = ScreenId{number};
                                   context.firstEntry = false;
                                   return result;
                               }});
        terminal.dispatcher.SetScreens(screens);
    }

    std::optional<ScreenId> ScreenOf(ScreenCode code) {
        called.reset();
        GoToScreen(terminal, code);
        terminal.dispatcher.RunScreen();
        return called;
    }

    std::optional<ScreenId> called;
    ScreenResult result = ScreenResult::kDone;
};

TEST_F(DispatcherTest, FindsTheScreenOfACode) {
    ListAllScreens();
    const std::pair<ScreenCode, std::optional<ScreenId>> cases[] = {{0x01070000, kIndexComposition},
                                                                    {0x01070100, kMarketOverview},
                                                                    {0x02FF0000, kGivenListQuotes},
                                                                    {0x02090000, kCustomListQuotes},
                                                                    {0x03020000, {}},
                                                                    {0x03020100, kRealtime},
                                                                    {0x04020101, kIndexChart},
                                                                    {0x04030101, kStockChart},
                                                                    {0x070A0000, kAnnouncementColumn},
                                                                    {0x07010100, {}},
                                                                    {0x070D0000, {}},
                                                                    {0x070F0000, kTodayFocus},
                                                                    {0x0B090000, {}},
                                                                    {0x0B0B0000, kTextFile},
                                                                    {0x0E030000, kInfoColumn},
                                                                    {0x0D010000, kTextFile},
                                                                    {0x10010000, kTextFile},
                                                                    {0x11010000, kTextFile},
                                                                    {0x13010000, {}},
                                                                    {0x51020000, kIndexMinutes},
                                                                    {0x50020000, {}},
                                                                    {0x7F0C0000, kLineDrawing}};
    for (const auto& [code, id] : cases) EXPECT_EQ(ScreenOf(code), id) << std::hex << code;

    AddMarket(kHongKong, 2);
    AddMarket(kFutures, 3);
    BringReports();
    const std::pair<ScreenCode, std::optional<ScreenId>> installed[] = {{0x0D010000, kReportTable},
                                                                        {0x10010000, kGroupListQuotes},
                                                                        {0x10030000, kTextFile},
                                                                        {0x10080000, kHongKongColumn},
                                                                        {0x10090000, {}},
                                                                        {0x11050000, kGroupListQuotes},
                                                                        {0x11060000, kFuturesColumn}};
    for (const auto& [code, id] : installed) EXPECT_EQ(ScreenOf(code), id) << std::hex << code;
}

TEST_F(DispatcherTest, OnlySomeResultsCount) {
    ListAllScreens();
    result = ScreenResult::kRestart;
    for (const auto& [code, counts] :
         {std::pair{0x0B010000, true}, {0x0D010000, false}, {0x12000000, true}, {0x02010000, false}}) {
        GoToScreen(terminal, code);
        EXPECT_EQ(terminal.dispatcher.RunScreen() == result, counts) << std::hex << code;
    }
}

TEST_F(DispatcherTest, ANoticeStandsInForRefusedSettingsEachTime) {
    ListAllScreens();
    result = ScreenResult::kOnlyOnMain;
    for (int visit = 0; visit < 2; ++visit) {
        Start(0x0B010000);
        EXPECT_TRUE(called);
        called.reset();
        Press("Down");
        EXPECT_FALSE(called);
        EXPECT_EQ(screen.Text(kWorkArea), "系统设定仅在主控屏进行\n按任意键返回");
        Press("Esc");
        EXPECT_EQ(context.code, 0x0B000000u);
    }
}

TEST_F(DispatcherTest, AMissingScreenShowsItsTitleAndCanBeLeft) {
    terminal.dispatcher.SetScreens({{kTodayFocus, "今日焦点"}, {kCategoryQuotes, "报价"}});
    terminal.configuration.captions.tools[8] = "第九项";
    for (const auto& [code, title] : {std::pair<ScreenCode, std::string>{0x02020000, "分类股\n"},
                                      {kTodayFocusCode, "今日焦点\n"},
                                      {0x0B090000, "第九项\n"},
                                      {0x66010000, ""}}) {
        context.daysBack = 1;
        context.popup = PopupKind::kOwn;
        GoToScreen(terminal, code);
        Pass(kNoKey);
        EXPECT_THAT(screen.Text(kWorkArea), ::testing::StartsWith(title + "本系统无此画面"));
        Press("Esc");
        EXPECT_EQ(context.code, ParentScreenCode(code));
    }
}

}  // namespace
}  // namespace terminal
