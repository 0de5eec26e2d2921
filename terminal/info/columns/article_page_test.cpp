#include "terminal/info/columns/article_page.h"

#include "terminal/info/columns/test_info_pages.h"

namespace terminal {
namespace {

using ::testing::EndsWith;
using ::testing::StartsWith;

class ArticlePageTest : public InfoPagesTest {
protected:
    void Open(const MadeNews& made, const std::string& text) {
        PutFile("NEWS.TXT", text);
        Start(kTopMenuCode);
        context.news = {MakeNews(made), "NEWS.TXT"};
        GoToScreen(terminal, kArticlePageCode);
        Pass(kNoKey);
    }
    std::string Heading() { return screen.Text({1, 42, 500, 57}); }
};

TEST_F(ArticlePageTest, ShowsTheStretchAndTheTimeOfTheChosenNews) {
    Open({.title = "公告", .time = 91559, .offset = 2, .length = 4}, "..text..");
    EXPECT_EQ(Title(), "公告");
    EXPECT_EQ(Heading(), "发布时间:20240305 09:15");
    EXPECT_EQ(Lines(), "text");
    const std::string longTitle(63, 't');
    Open({.title = longTitle, .date = 0}, "text");
    EXPECT_EQ(Title(), longTitle);
    EXPECT_EQ(Heading(), "");
}

TEST_F(ArticlePageTest, PlusTurnsTheFontAlsoForTheNextNewsButNotForTables) {
    const std::string text = NumberedLines(20);
    Open({}, text);
    EXPECT_THAT(Lines(), EndsWith("L19"));
    Press("KP+");
    EXPECT_THAT(Lines(), EndsWith("L13"));
    Open({}, text);
    Press("PgDn");
    EXPECT_THAT(Lines(), StartsWith("L14\n"));

    PutFile(DataPath("REALTIME\\GZLX.TXT"), text);
    Start(MakeCode(kAnnouncementGroup, 11));
    EXPECT_EQ(Title(), "国债利息");
    EXPECT_THAT(Lines(), EndsWith("L19"));
}

TEST_F(ArticlePageTest, ShowsTheWholeTextThatTheInformationCentreNames) {
    PutFile(DataPath("ABOUT.TXT"), "about");
    terminal.infoMenus.centre.entries = {{"其一", "MISSING"}, {"其二", DataPath("ABOUT.TXT")}};
    const std::tuple<int, const char*, const char*> cases[] = {
        {2, "其二", "about"}, {1, "其一", "无本栏资料！"}, {3, "", "无本栏资料！"}};
    for (const auto& [item, title, text] : cases) {
        Start(MakeCode(kInfoCentreGroup, item));
        EXPECT_EQ(Title(), title);
        EXPECT_EQ(Lines(), text);
    }
}

}  // namespace
}  // namespace terminal
