#include "terminal/core/popups/start_screens.h"

#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using ::testing::HasSubstr;

class StartScreensTest : public TerminalTest {
protected:
    uint64_t MillisPassed() const { return platform::TickMillis() - start_; }
    void PutFeatures() { PutFile(OwnConfigPath("RUKD482.TXT"), "news"); }

    int views = 0;
    const ArticleViewer viewer = [this](const std::string& path) {
        ++views;
        terminal.paint.DrawFontText({20, 60}, ReadWhole(path), Font::k16, Colour::kText);
    };

private:
    const uint64_t start_ = platform::TickMillis();
};

TEST(ConsoleBanner, NamesVersionAndBuild) {
    EXPECT_THAT(ConsoleBanner(), HasSubstr("\n Version 4.82 , Program Building 0006626\n"));
}

TEST_F(StartScreensTest, SplashStandsForASecondUnlessTheLogoIsMissing) {
    ShowSplashScreen(terminal);
    EXPECT_EQ(screen.Text(), "");
    EXPECT_EQ(MillisPassed(), 0u);

    PutFile(RootPath("SYSCFG\\FONT\\KVMARK.DAT"), "\1\5");
    ShowSplashScreen(terminal);
    EXPECT_EQ(screen.GetPicture().GetPixel({62, 76}), platform::kYellow);
    EXPECT_THAT(screen.Text(), AllOf(HasSubstr("V4.82"), HasSubstr("资料载入中，请稍候...")));
    EXPECT_EQ(screen.GetPicture().ReadTexts({1, 60, 61, 478}).size(), 7u + 1);
    EXPECT_EQ(MillisPassed(), 1000u);
}

TEST_F(StartScreensTest, VersionTagNamesTheRightsAndStandsOutFromAnyBackground) {
    session.level2Rights[kShenzhen] = true;
    DrawVersionTag(terminal);
    EXPECT_EQ(screen.Text(), "V4.82\nSZ");
    EXPECT_EQ(screen.GetPicture().ReadTexts().at(0).colour, platform::kLightRed);

    session.level2Rights[kShanghai] = session.isTurbo = true;
    config.colours[static_cast<int>(Colour::kBackground)] = platform::kLightRed;
    DrawVersionTag(terminal);
    EXPECT_EQ(screen.Text(), "V4.82\nSHSZ T");
    EXPECT_EQ(screen.GetPicture().ReadTexts().at(0).colour, platform::kWhite);
}

TEST_F(StartScreensTest, NewFeaturesAreShownOnceAndForThreeMinutesAtMost) {
    PutFeatures();
    PutFile(OwnConfigPath("RUKDCFG4.DFT"), common::RecordText(config));
    ASSERT_TRUE(terminal.settings.LoadUserConfig());
    std::string page;
    screen.onWait = [&] { page = screen.Text(); };
    // What the file has may not be known here.
    common::UserConfig stored = config;
    stored.maxBars = 777;
    PutFile(OwnUserPath(session.user, "RUKDCFG4.DAT"), common::RecordText(stored));
    ShowNewFeatures(terminal, viewer);
    EXPECT_EQ(page, "Zelvorin网络版V4.82重要新增功能\nnews");
    EXPECT_EQ(MillisPassed(), 180'000u);
    EXPECT_EQ(screen.Text(), "");

    config = {};
    ASSERT_TRUE(terminal.settings.LoadUserConfig());
    EXPECT_EQ(config.maxBars, 777);
    ShowNewFeatures(terminal, viewer);
    EXPECT_EQ(views, 1);
}

TEST_F(StartScreensTest, AKeyEndsTheNewFeaturesAndIsUsedUp) {
    PutFeatures();
    screen.Press(platform::kEnter);
    ShowNewFeatures(terminal, viewer);
    EXPECT_EQ(MillisPassed(), 0u);
    EXPECT_EQ(screen.WaitKey(0), kNoKey);
}

TEST_F(StartScreensTest, NewFeaturesStayDueWithoutAFileAViewerOrAUser) {
    ShowNewFeatures(terminal, viewer);
    PutFeatures();
    ShowNewFeatures(terminal, {});
    session.user.mode = LoginMode::kAnonymous;
    ShowNewFeatures(terminal, viewer);
    EXPECT_EQ(views, 0);
    EXPECT_EQ(config.featuresVersion, 0);
}

}  // namespace
}  // namespace terminal
