#include "terminal/core/base/text_scanner.h"
#include "terminal/core/popups/test_popup.h"

namespace terminal {
namespace {

using ::testing::ElementsAre;

class CalculatorTest : public PopupTest {
protected:
    CalculatorTest() { terminal.calculator.Open(); }

    void Type(std::string_view text) {
        for (const char character : text) Press(platform::KeyOfChar(character));
    }
    std::string Display() { return WithoutBlanks(screen.Text({240, 139, 400, 164})); }
    std::string LitLabels() {
        std::string labels;
        for (const platform::ShownText& shown : screen.Shown().ReadTexts())
            if (shown.colour == platform::kYellow) labels += shown.text;
        return labels;
    }
};

TEST_F(CalculatorTest, ShowsNumberAndOperatorAndBeginsAnewWhenOpenedAgain) {
    Type("123");
    Press(platform::kBackspace);
    Press(platform::kKeypadStar);
    EXPECT_EQ(Display(), "*12");
    Type("2");
    Press(platform::kEnter);
    EXPECT_EQ(Display(), "24.0000");
    Type("/0+");
    EXPECT_EQ(Display(), "ERROR");
    Type("7-c");
    EXPECT_EQ(Display(), "0");

    Type("5+5");
    Press(platform::kEsc);
    EXPECT_TRUE(ShowsOnlyThePage());
    terminal.calculator.Open();
    EXPECT_EQ(Display(), "0");
}

TEST_F(CalculatorTest, FlashesAndClicksOnlyForItsButtons) {
    std::vector<std::string> lit;
    screen.onWait = [&] { lit.push_back(LitLabels()); };
    for (const Key key : {platform::KeyOfChar('x'), platform::kUp, platform::kEnter, platform::kBackspace})
        Press(key);
    EXPECT_THAT(lit, ElementsAre("=", "后退 ←"));
    EXPECT_THAT(screen.sounds, ElementsAre(1000, 0, 1000, 0));
    EXPECT_EQ(LitLabels(), "");
}

}  // namespace
}  // namespace terminal
