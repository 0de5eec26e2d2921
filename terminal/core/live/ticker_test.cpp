#include "terminal/core/live/ticker.h"

#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

class TickerTest : public TerminalTest {
protected:
    // In passes of the key loop.
    void Run(int millis) {
        for (; millis > 0; millis -= 25) {
            clock.Advance(25);
            ticker.Step(terminal.paint, terminal.fonts);
        }
    }
    // The x at which the cell shows the text and nothing else; 0 when it doesn't.
    int PlaceOf(std::string_view text) {
        const auto shown = screen.GetPicture().Save(kCell).pixels;
        platform::Picture expected;
        for (int x = kCell.left; x <= kCell.right; ++x) {
            expected.Fill(kCell, platform::kBlack);
            terminal.fonts.DrawFontText(expected, {x, 445}, text, Font::k16, platform::kYellow, kNoBackground,
                                        0);
            if (expected.Save(kCell).pixels == shown) return x;
        }
        return 0;
    }

    static constexpr Rect kCell{426, 443, 639, 461};
    const std::string first = DataPath("NEWS\\PMD1.TXT");
    Ticker ticker;
};

TEST_F(TickerTest, JoinsItsFilesToOneLine) {
    PutFile(first, "one\r\n");
    PutFile(DataPath("KVINFO\\PMD2.TXT"), "t\two");
    PutFile(DataPath("NEWS\\SJSPMD.TXT"), "三");
    EXPECT_EQ(LoadMarqueeText(), "one t wo三");

    PutFile(RootPath("OWN.TXT"), std::string(1019, 'x'));
    PutFile(ConfigPath("PMDPATH.INI"), "[其他]\nPath = no\n");
    EXPECT_EQ(LoadMarqueeText(), "t wo三");

    // The last character would have its second half at byte 1025.
    PutFile(ConfigPath("PMDPATH.INI"), "[其他]\nPath = no\n[跑马灯文件路径]\nPath = ..\\..\\OWN.TXT\n");
    EXPECT_EQ(LoadMarqueeText(), std::string(1019, 'x') + "t wo");
}

TEST_F(TickerTest, RunsAtItsPaceAndReadsAgainWhenTheTextHasLeft) {
    PutFile(first, "A股");
    Run(25);
    PutFile(first, "new");
    Run(10'000);
    EXPECT_EQ(PlaceOf("A股"), 637 - 182);
    Run(5'000);
    EXPECT_EQ(PlaceOf("new"), 637 - (273 - 24 - 208));
}

TEST_F(TickerTest, LooksForMissingFilesOnceAMinute) {
    Run(25);
    PutFile(first, "late");
    Run(59'000);
    EXPECT_EQ(PlaceOf(""), kCell.left);
    Run(6'000);
    EXPECT_EQ(PlaceOf("late"), 637 - 91);
}

}  // namespace
}  // namespace terminal
