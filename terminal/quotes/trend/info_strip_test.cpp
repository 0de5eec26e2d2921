#include "terminal/quotes/trend/info_strip.h"

#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

class InfoStripTest : public TerminalTest {
protected:
    InfoStripTest() {
        PutFile(BuildInfoStripPath(kShanghai, "600000"),
                "From=20240305\nTo=20240305\nColour=13\n1=一二三四五六七八九十\n2=\n3=A股\n");
        terminal.paint.Fill(platform::kWholePicture, platform::kBlue);
    }

    int PixelAt(Point at) { return screen.GetPicture().GetPixel(at); }

    const StockRef stock{kShanghai, 1, 0};
};

TEST_F(InfoStripTest, StandsInColumnsOfWholeCharactersRightOfThePicture) {
    for (const int height : {15, 16}) {
        const int top = 431 - 10 * height;
        ASSERT_TRUE(ReadInfo4Items(terminal, {396, 431, height == 15}, stock));
        EXPECT_EQ(screen.Text({401, top, 416, top + 15}), "一");
        EXPECT_EQ(screen.Text({401, 431 - height, 416, 431}), "十");
        EXPECT_EQ(screen.Text({435, top, 452, 431}), "A\n股");
        EXPECT_EQ(screen.GetPicture().ReadTexts().back().colour, 13);
        EXPECT_EQ(PixelAt({452, top}), platform::kBlack);
        EXPECT_EQ(PixelAt({452, top - 1}), platform::kBlue);
        EXPECT_EQ(PixelAt({453, 431}), platform::kBlue);
    }
}

TEST_F(InfoStripTest, LeavesItsPlaceAloneWhenSuppressedOrOutOfDate) {
    EXPECT_FALSE(ReadInfo4Items(terminal, {.right = 396, .bottom = 431, .suppressesStrip = true}, stock));
    session.systemDate = 20240306;
    EXPECT_FALSE(ReadInfo4Items(terminal, {396, 431}, stock));
    EXPECT_EQ(PixelAt({452, 431}), platform::kBlue);
}

}  // namespace
}  // namespace terminal
