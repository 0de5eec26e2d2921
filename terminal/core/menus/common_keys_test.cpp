#include "terminal/core/menus/common_keys.h"

#include "terminal/core/live/test_notices.h"
#include "terminal/core/menus/test_keys.h"

namespace terminal {
namespace {

using ::testing::HasSubstr;

constexpr Rect kField{527, 463, 574, 478};

class CommonKeysTest : public KeysTest {
protected:
    std::string Field() { return screen.Text(kField); }
};

TEST_F(CommonKeysTest, KeysLeadTheSameWayWithTheWizardAndWithout) {
    struct Case {
        ScreenCode start;
        const char* keys;
        ScreenCode end;
    };
    const Case cases[] = {
        {0, "Esc", 0},
        {0, "5 Enter", 0x05000000},
        {0, "11 Enter", 0x0B000000},
        {0, "59 Backspace Enter", 0x05000000},
        {0, "9 F2", 0x02000000},
        {0, "9 Shift+F9", 0},
        {0, "Shift+F1", 0x0B000000},
        {0, "F4 F3 F2 41 Enter", 0x04030229},
        {0, "F4 F3 F2 41 Enter Esc Esc", 0x04030000},
        {0x07000000, "5 Enter", 0x07050000},
        {0x07000000, "15 Enter", 0x07000000},
        {0x04010100, "7A Enter", 0x070B0000},
        {0x07010000, "0 Enter", 0},
        // The top menu forgets where the way back led.
        {0x07010000, "0 Enter F7 Esc", 0},
        {0x07000000, "F1 7A Enter 0 Enter F2 Esc", 0},
        {0x07010000, "F3", 0x01010100},
        {0x07010000, "123 F6", 0x02010000},
        {0x07010000, "Shift+F10", 0x0D000000},
        {0x07010000, "F1", 0x07010000},
        {0x07010000, "F3 F6 Esc", 0x07010000},
        {0x07010000, "F3 F6 Esc Esc", 0x07000000},
        {0x07010000, "600519 Enter", 0x03020100},
        {0x07010000, "600519 Enter Esc", 0x07010000},
        {0x07000000, "600519 Enter Esc", 0x03020000},
        {0x07010000, "654321 Enter", 0x07010000},
        {0x07010000, "sljy Enter", 0x03020100},
        {0x0B010000, "0 Enter", 0x0B010000},
    };
    terminal.configuration.hotKeys = {{"0", "主菜单"}};
    for (const bool wizardOff : {false, true})
        for (const Case& c : cases) {
            SCOPED_TRACE(std::string(c.keys) + (wizardOff ? " without" : " with"));
            config.wizardOff = wizardOff;
            Start(c.start);
            Press(c.keys);
            EXPECT_EQ(context.code, c.end);
            EXPECT_EQ(context.typed + Field(), "");
            EXPECT_TRUE(terminal.popups.IsEmpty());
        }
}

TEST_F(CommonKeysTest, ALeadingZeroIsNoItemEvenOfTheLongestMenu) {
    Start(0x04010100);
    Press("03 Enter");
    EXPECT_EQ(context.code, 0x01010100u);
}

TEST_F(CommonKeysTest, TheFieldShowsWhatIsTyped) {
    for (const auto& [keys, typed] : {std::pair{"12aB.67", "12aB.6"},
                                      {"1-2", "12"},
                                      {".5", "5"},
                                      {".a5", ".a5"},
                                      {"123 Backspace Backspace 4", "14"},
                                      {"1 Backspace Backspace", ""},
                                      {"12 Esc", ""}}) {
        ClearTypedCommand(terminal);
        Press(keys);
        EXPECT_EQ(context.typed, typed);
        EXPECT_EQ(Field(), typed);
    }
}

TEST_F(CommonKeysTest, AScreenSeesAFunctionKeyAsACommand) {
    Start(0x03020100);
    context.key = platform::ShiftFunctionKey(1);
    HandleCommonKeys(terminal);
    EXPECT_EQ(context.key, platform::kEnter);
    EXPECT_EQ(context.typed, "11");
}

TEST_F(CommonKeysTest, TheWizardTakesItsKeysAndAnyOtherClosesIt) {
    config.wizardOff = 0;
    Start(0x07000000);
    const std::string page = screen.Text();
    for (const char* closing : {"Esc", "Backspace", "Left"}) {
        Press("6 Down");
        EXPECT_TRUE(terminal.popups.IsOpen(terminal.wizard));
        Press(closing);
        EXPECT_TRUE(terminal.popups.IsEmpty()) << closing;
        EXPECT_EQ(screen.Text(), page) << closing;
    }
    Start(0x12000000);
    Press("6");
    EXPECT_TRUE(terminal.popups.IsEmpty());
}

TEST_F(CommonKeysTest, EnterOnNewsLeadsToTheirDetailsWhateverElseIsOpen) {
    TestNotices notices(terminal);
    config.wizardOff = 0;
    for (const char* opening : {"Down", "Alt+J", "9"}) {
        Start(0x0C000000);
        Press(opening);
        terminal.notice.RaiseMessage(NoticeKind::kNews, "消息");
        Press("Enter");
        EXPECT_EQ(context.code, kTodayFocusCode) << opening;
        EXPECT_TRUE(terminal.popups.IsEmpty());
        EXPECT_EQ(Field(), "");
        Press("Esc");
        EXPECT_EQ(context.code, 0x0C000000u);
    }
}

TEST_F(CommonKeysTest, OpensOnePopupAtATime) {
    PutFile(RootPath("SYSCFG\\HELP\\ONLINE.HLP"), "#MAINMENU\r\n主菜单的用法");
    Press("112 Enter Alt+J");
    EXPECT_THAT(screen.Text(), HasSubstr("主菜单的用法"));
    EXPECT_FALSE(terminal.popups.IsOpen(terminal.calculator));

    Start(kTopMenuCode);
    Press("170 Enter ?");
    EXPECT_TRUE(terminal.popups.IsOpen(terminal.calculator));
    EXPECT_FALSE(terminal.popups.IsOpen(terminal.help));
    EXPECT_EQ(Field(), "");
}

TEST_F(CommonKeysTest, FourSevensAskToQuit) {
    Press("777 Enter");
    EXPECT_EQ(context.ending, std::nullopt);
    Press("7777 Enter");
    EXPECT_EQ(context.ending, Ending::kCommand);
}

}  // namespace
}  // namespace terminal
