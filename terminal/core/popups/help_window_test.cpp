#include "terminal/core/menus/navigation.h"
#include "terminal/core/popups/test_popup.h"

namespace terminal {
namespace {

class HelpWindowTest : public PopupTest {
protected:
    void OpenOnTheTopMenu() {
        terminal.dispatcher.RunPage();
        terminal.help.Open();
    }
    // From 0; the sixteenth would be that of the way out.
    std::string Line(int number) { return screen.Text({118, 105 + 18 * number, 485, 120 + 18 * number}); }
};

TEST_F(HelpWindowTest, ShowsTheTopicOfThePage) {
    const std::pair<const char*, ScreenCode> cases[] = {{"MAINMENU", 0},          {"SUBMENUS", 0x02000000},
                                                        {"03000200", 0x03010203}, {"04000003", 0x04010203},
                                                        {"05000000", 0x05010203}, {"0c000000", 0x0C010203},
                                                        {"0e000000", 0x0E010203}, {"0b0a0000", 0x0B0A0000}};
    std::string file;
    for (const auto& [topic, code] : cases) file += common::Format("#%s\r\non %s", topic, topic);
    PutHelp(file);

    for (const auto& [topic, code] : cases) {
        GoToScreen(terminal, code);
        terminal.dispatcher.RunPage();
        terminal.help.Open();
        EXPECT_EQ(screen.Text({102, 89, 486, 391}), common::Format("帮助窗口\non %s\nESC返回", topic));
        EXPECT_EQ(Press(platform::kDown), kNoKey);
        EXPECT_EQ(Press(platform::kEsc), kNoKey);
        EXPECT_TRUE(terminal.popups.IsEmpty());
    }
}

TEST_F(HelpWindowTest, AScreensCodeComesBeforeItsPagesNameButAChoiceOnTheWayHasOnlyAName) {
    class NamedPage : public EmptyPage {
    public:
        using EmptyPage::EmptyPage;
        std::string_view HelpTopic() const override { return "ARTICLES"; }
    };
    SetScreens({{ScreenId::kArticle, Make<NamedPage>}, {ScreenId::kRealtime, Make<EmptyPage>, {{}, true}}});
    const std::tuple<ScreenCode, const char*, const char*> cases[] = {
        {0x7E0B0000, "#ARTICLES by name", "by name"},
        {0x7E0B0000, "#ARTICLES by name#7e0b0000 by code", "by code"},
        {0x03010100, "#03000100 of the screen#SELSTOCK of the choice", "of the choice"}};
    for (const auto& [code, file, text] : cases) {
        PutHelp(file);
        GoToScreen(terminal, code);
        terminal.dispatcher.RunPage();
        terminal.help.Open();
        EXPECT_EQ(common::Trim(Line(0)), text);
        Press(platform::kEsc);
    }
}

TEST_F(HelpWindowTest, BreaksLongLinesBetweenCharactersAndEndsAtTheFifteenth) {
    const std::string full(44, 'a');
    const std::string almost(43, 'b');
    PutHelp("#MAINMENU" + full + "\r\n" + almost + "股票\n\nx\ty\rhidden\n" + std::string(9, '\n') + full +
            "too much\nand more");
    OpenOnTheTopMenu();
    EXPECT_EQ(Line(0), full);
    EXPECT_EQ(Line(1), almost);
    EXPECT_EQ(Line(2), "股票");
    EXPECT_EQ(Line(4), "x y");
    EXPECT_EQ(Line(14), full);
    EXPECT_EQ(Line(15), "ESC返回");
}

TEST_F(HelpWindowTest, StaysClosedWithoutAFileOrATopic) {
    for (const bool hasFile : {false, true}) {
        if (hasFile) PutHelp("#SUBMENUS see MAINMENU\n#MAINMEN");
        OpenOnTheTopMenu();
        EXPECT_TRUE(terminal.popups.IsEmpty());
    }
}

}  // namespace
}  // namespace terminal
