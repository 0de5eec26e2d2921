#include "terminal/core/popups/test_popup.h"

namespace terminal {
namespace {

class HelpWindowTest : public PopupTest {
protected:
    // From 0; the sixteenth would be that of the way out.
    std::string Line(int number) { return screen.Text({118, 105 + 18 * number, 485, 120 + 18 * number}); }
};

TEST_F(HelpWindowTest, ShowsTheTopicOfThePage) {
    const struct {
        const char* topic;
        ScreenCode code;
        ScreenNumber number = ScreenNumber::kOther;
        PopupKind popup = PopupKind::kNone;
    } cases[] = {{"MAINMENU", 0, ScreenNumber::kMenu},
                 {"SUBMENUS", 0x02000000, ScreenNumber::kMenu},
                 {"SEL_KIND", 0x02010000, ScreenNumber::kList, PopupKind::kListSelector},
                 {"SELSTOCK", 0x03010000, ScreenNumber::kRealtime, PopupKind::kStockPicker},
                 {"03000200", 0x03010203},
                 {"04000003", 0x04010203},
                 {"05000000", 0x05010203},
                 {"0c000000", 0x0C010203},
                 {"0e000000", 0x0E010203},
                 {"0b0a0203", 0x0B0A0203, ScreenNumber::kSettings, PopupKind::kOwn}};
    std::string file;
    for (const auto& each : cases) file += common::Format("#%s\r\non %s", each.topic, each.topic);
    PutHelp(file);

    for (const auto& each : cases) {
        context.code = each.code;
        context.number = each.number;
        context.popup = each.popup;
        SetHelp(true);
        EXPECT_EQ(screen.Text(), common::Format("帮助窗口\non %s\nESC返回", each.topic));
        context.key = platform::kEsc;
        SetHelp(false);
        EXPECT_EQ(context.key, kNoKey);
    }
}

TEST_F(HelpWindowTest, BreaksLongLinesBetweenCharactersAndEndsAtTheFifteenth) {
    const std::string full(44, 'a');
    const std::string almost(43, 'b');
    PutHelp("#MAINMENU" + full + "\r\n" + almost + "股票\n\nx\ty\rhidden\n" + std::string(9, '\n') + full +
            "too much\nand more");
    SetHelp(true);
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
        context.redraw = false;
        SetHelp(true);
        EXPECT_FALSE(context.helpOpen);
        EXPECT_TRUE(context.redraw);
        EXPECT_TRUE(ShowsOnlyThePage());
    }
}

}  // namespace
}  // namespace terminal
