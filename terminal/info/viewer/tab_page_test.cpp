#include "terminal/info/viewer/tab_page.h"

#include "terminal/core/test_terminal.h"
#include "terminal/info/viewer/test_news.h"

namespace terminal {
namespace {

using enum InfoCursor;

class TabPageTest : public TerminalTest {
protected:
    // Each tab's article is its label.
    void Open(int count) {
        std::string texts;
        auto items = NumberedNews(count);
        for (auto& item : items) {
            item.textOffset = static_cast<uint32_t>(texts.size());
            item.textLength = static_cast<uint32_t>(item.Title().size());
            texts += item.Title();
        }
        Open(items, texts);
    }
    void Open(const std::vector<common::MessageIndexItem>& items, std::string_view texts) {
        PutIndex(folder + "600000.F10", items);
        PutFile(folder + "NEWS.TXT", texts);
        page.Open(kFullScreenLayout, folder + "600000.F10");
        page.Draw();
    }
    std::string Labels(int colour) {
        std::string labels;
        for (const auto& shown : screen.GetPicture().ReadTexts({104, 1, 638, 39}))
            if (shown.colour == colour) labels += shown.text + ' ';
        return labels;
    }
    std::string Article() { return screen.Text({1, 42, 638, 442}); }

    const std::string folder = DataPath("HISTORY\\SHASE\\BASE\\DEVIRO\\");
    TabPage page{terminal.paint, session};
};

TEST_F(TabPageTest, TheCursorStaysAmongSixteenTabs) {
    Open(17);
    const std::pair<InfoCursor, std::string> steps[] = {{kLeft, "N0"},   {kUp, "N0"},   {kDown, "N8"},
                                                        {kDown, "N8"},   {kLeft, "N7"}, {kDown, "N15"},
                                                        {kRight, "N15"}, {kUp, "N7"},   {kRight, "N8"}};
    for (const auto& [cursor, tab] : steps) {
        page.RunInfoTabPage({cursor});
        EXPECT_EQ(Labels(platform::kLightCyan), tab + ' ');
        EXPECT_EQ(Article(), "第01页/共01页\n" + tab);
    }
    Open(9);
    EXPECT_EQ(Labels(platform::kLightCyan), "N8 ");
    Open(3);
    EXPECT_EQ(Labels(platform::kLightCyan), "N0 ");
    EXPECT_EQ(Labels(platform::kLightGrey), "N1 N2 ");
}

TEST_F(TabPageTest, CutsItsLabelsAndComesBackOnTheSamePage) {
    Open({MakeNews({"A公司概况与沿革"}), MakeNews({.title = "撤回", .flags = 0x80}), MakeNews({"财务分析"})},
         NumberedLines(21));
    page.RunInfoTabPage({.page = PageCommand::kNext});
    terminal.paint.ClearWorkArea();
    page.Draw();
    EXPECT_EQ(Labels(platform::kLightCyan), "A公司概 ");
    EXPECT_EQ(Labels(platform::kLightGrey), "财务分析 ");
    EXPECT_EQ(Article(), "第02页/共02页\nL20");
}

TEST_F(TabPageTest, WithoutTabsNothingIsLeftOfTheLastArticle) {
    Open(NumberedNews(1), NumberedLines(21));
    Open(0);
    page.RunInfoTabPage({kRight, PageCommand::kNext});
    EXPECT_EQ(Article(), "无本栏资料！");
    EXPECT_EQ(Labels(platform::kLightCyan), "");
}

}  // namespace
}  // namespace terminal
