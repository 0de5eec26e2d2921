#include "terminal/info/settings/colour_settings.h"

#include "terminal/info/settings/test_settings.h"

namespace terminal {
namespace {

TEST_F(SettingsTest, ColoursGoRoundAndShowAtOnce) {
    const platform::Picture& picture = screen.GetPicture();
    // Under the sample of the rises.
    const platform::Point sample{260, 44 + 8 * 22 + 8};
    const int rise = config.colours[16];
    Press("3 Enter");
    for (int i = 0; i < 8; ++i) Press("Down");
    for (int i = rise; i <= platform::kWhite; ++i) Press("+");
    EXPECT_EQ(picture.GetPixel(sample), platform::kBlack);
    Press("-");
    EXPECT_EQ(picture.GetPixel(sample), platform::kWhite);
    EXPECT_EQ(config.colours[16], rise);

    // From the first to the last in its column, and on to the very last.
    const int last = config.colours[31];
    Press("Esc 3 Enter Up Right + End");
    EXPECT_EQ(config.colours[31], last + 1);

    Press("3 Enter Alt+D Esc");
    EXPECT_EQ(config.colours[31], last + 1);
    Press("3 Enter Alt+D End");
    EXPECT_EQ(Stored().colours[31], last);
}

}  // namespace
}  // namespace terminal
