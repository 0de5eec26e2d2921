#include "terminal/core/popups/wait_window.h"

#include <gtest/gtest.h>

#include "platform/screen/test_screen.h"

namespace terminal {
namespace {

using platform::kEsc;

TEST(WaitWindow, EscEndsItOnceItsUserHasSeenThat) {
    const platform::ManualClock clock({2024, 3, 5, 16});
    platform::TestScreen screen;
    const Fonts fonts;
    WaitWindow window(screen, fonts);
    window.Show("ASC08.FON", 0);
    EXPECT_EQ(screen.title, "RUKD 正在做初始化 ASC08.FON 要退出系统请按ESC键") << "there are no fonts yet";
    const auto isGivenUp = [&](const std::function<void()>& show) {
        try {
            show();
            return false;
        } catch (const GivenUp&) {
            return true;
        }
    };
    const auto await = [&](int silentMillis) {
        return isGivenUp([&] { window.Await("A.TXT", silentMillis); });
    };
    // For the page that is shown.
    for (const platform::Key key : {kEsc, kEsc, platform::kEnter, kEsc}) screen.Press(key);
    for (const bool mayGiveUp : {false, true})
        EXPECT_FALSE(isGivenUp([&] { window.Show("", 1000, mayGiveUp); }));
    screen.Press(platform::kEnter);
    screen.Press(kEsc);
    EXPECT_TRUE(isGivenUp([&] { window.Show("", 1000); }));

    screen.Press(kEsc);
    EXPECT_FALSE(await(20)) << "it isn't shown yet";
    EXPECT_FALSE(await(1000)) << "it has just come";
    for (int silent = 1100; silent < 2000; silent += 100) EXPECT_FALSE(await(silent));
    screen.Press(kEsc);
    EXPECT_TRUE(await(2000));
}

}  // namespace
}  // namespace terminal
