#include "terminal/info/viewer/article_box.h"

#include "terminal/core/test_terminal.h"
#include "terminal/info/viewer/test_news.h"

namespace terminal {
namespace {

class ArticleBoxTest : public TerminalTest {
protected:
    ArticleBoxTest() {
        terminal.infoMenus.channelTitle = "频道";
        terminal.infoMenus.dataTree.entries = {{"甲社", "A.IDX"}, {"一二三四五六七八九", "B.IDX"}};
        PutFile(session.infoRoot + "SZNSE\\INFO1\\NEWS.TXT", "older");
        PutFile(session.infoRoot + "SZNSE\\INFO2\\NEWS.TXT", "recent");
        PutFile(DataPath("ZADA\\SZNSE\\INFO2\\NEWS.TXT"), "own");
    }
    std::string Text() { return screen.Text({456, 264, 636, 440}); }

    ArticleBox box{terminal};
};

TEST_F(ArticleBoxTest, FindsTheTextAndTheProviderOfEachKindOfMark) {
    PutFile(session.infoRoot + "SZNSE\\INFO2\\03\\5.TXT", "below");
    PutFile(session.infoRoot + "SZNSE\\UP.TXT", "above");
    const struct {
        InfoMarks kind;
        uint8_t provider;
        std::string file;
        const char* shown;
    } cases[] = {{InfoMarks::kHistory, 0, "NEWS.TXT", "频道 01/01\nolder"},
                 {InfoMarks::kRecent, 0, "NEWS.TXT", "频道 01/01\nrecent"},
                 {InfoMarks::kRecent, 2, "NEWS.TXT", "一二三四五六七八 01/01\nown"},
                 {InfoMarks::kRecent, 1, "NEWS.TXT", "甲社 01/01\nown"},
                 {InfoMarks::kRecent, 3, "NEWS.TXT", "01/01\nown"},
                 {InfoMarks::kRecent, 0, session.infoRoot + "SZNSE\\UP.TXT", "频道 01/01\nabove"},
                 {InfoMarks::kRecent, 0, "03\\5.TXT", "频道 01/01\nbelow"},
                 {InfoMarks::kRecent, 0, "..\\UP.TXT", "频道 01/01\n无本栏资料！"}};
    for (const auto& [kind, provider, file, shown] : cases) {
        box.Open(kShenzhen, kind, MakeNews({.title = "", .provider = provider, .file = file}));
        EXPECT_EQ(Text(), shown);
    }
}

TEST_F(ArticleBoxTest, PagesThroughTheMarksOwnStretchOfTheFile) {
    PutFile(session.infoRoot + "SHASE\\INFO1\\NEWS.TXT", "before" + NumberedLines(10) + "behind");
    box.Open(kShanghai, InfoMarks::kHistory, MakeNews({.title = "", .offset = 6, .length = 40}));
    EXPECT_EQ(terminal.popups.HandleKey(platform::kDown), platform::kDown);
    EXPECT_EQ(Text(), "频道 01/02\nL0\nL1\nL2\nL3\nL4\nL5\nL6\nL7\nL8");
    EXPECT_EQ(terminal.popups.HandleKey(platform::kPageUp), kNoKey);
    EXPECT_EQ(Text(), "频道 02/02\nL9");

    context.turnsPages = true;
    terminal.popups.Advance();
    clock.Advance(config.pageTurnSeconds * 1000);
    terminal.popups.Advance();
    EXPECT_THAT(Text(), ::testing::StartsWith("频道 01/02"));
}

TEST_F(ArticleBoxTest, StaysBelowWhatWasOpenedOverItWhenItIsReadAgain) {
    const auto mark = MakeNews({.title = "", .file = "NEWS.TXT"});
    ArticleBox above{terminal};
    box.Open(kShenzhen, InfoMarks::kHistory, mark);
    above.Open(kShenzhen, InfoMarks::kRecent, mark);
    box.Open(kShenzhen, InfoMarks::kHistory, mark);
    EXPECT_EQ(Text(), "频道 01/01\nrecent");
    above.Close();
    EXPECT_EQ(Text(), "频道 01/01\nolder");
}

}  // namespace
}  // namespace terminal
