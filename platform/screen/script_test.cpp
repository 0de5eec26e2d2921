#include <gmock/gmock.h>

#include <csignal>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/screen/screen.h"
#include "platform/screen/test_glyphs.h"
#include "platform/test_folder.h"
#include "platform/test_reports.h"
#include "platform/threads.h"

namespace platform {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

class Script : public ::testing::Test {
protected:
    bool Open(std::string_view script) {
        screen.reset();
        ReplaceFile("s.txt", common::ToUtf8(script));
        screen = OpenScript("s.txt");
        return screen != nullptr;
    }
    void Show(std::string_view text) {
        screen->GetPicture().Fill(kWholePicture, kBlack);
        DrawTestText(screen->GetPicture(), {0, 0}, text);
    }
    std::vector<Key> KeysUntilClosed() {
        std::vector<Key> keys;
        EXPECT_THROW(for (;;) keys.push_back(screen->WaitKey(kForever)), ScreenClosed);
        return keys;
    }

    TestReports reports;
    const TestFolder folder;
    ManualClock clock{{2024, 1, 2}};
    std::unique_ptr<Screen> screen;
};

TEST_F(Script, PressesKeysByNameWordAndCharacter) {
    ASSERT_TRUE(Open(
        "# 注释\r\n\r\nkey Enter  esc F3 Shift+F1 Alt+H Ctrl+End Shift+Left PgDn KP+ a # + 0x1234 F10A\r\n"
        "  type A 1"));
    EXPECT_THAT(KeysUntilClosed(),
                ElementsAre(kEnter, kEsc, 0x3D00, 0x5400, kAltH, kCtrlEnd, kShiftLeft, kPageDown, kKeypadPlus,
                            0x1E61, 0x0423, kPlus, 0x1234, 0xF10A, 0x1E41, 0x3920, 0x0231));
    EXPECT_FALSE(screen->HasFailed());
    EXPECT_THROW(screen->WaitKey(0), ScreenClosed);
}

TEST_F(Script, IsCheckedWholeWhenItIsOpened) {
    for (const std::string bad :
         {"press a", "key", "key a Entre", "key Alt+", "key Ctrl+1", "type 深", "wait", "wait 1s", "wait -1",
          "wait 1 2", "await 5", "await x y", "await 9999999 y", "expect", "print it", "save"}) {
        EXPECT_FALSE(Open("print\n" + bad + "\nprint"));
        EXPECT_EQ(reports.Take(), "s.txt:2: not understood: " + bad + '\n');
    }
    EXPECT_EQ(OpenScript("missing.txt"), nullptr);
    EXPECT_THAT(reports.Take(), HasSubstr("missing.txt"));
}

TEST_F(Script, HoldsKeysAndLooksBackUntilTheProgramRests) {
    ASSERT_TRUE(Open("key a\nexpect new page\nrefuse old\nsave p.png\nkey b"));
    Show("old");
    screen->Wait(500);
    screen->DropKeys();
    EXPECT_EQ(screen->WaitKey(0), kNoKey);
    EXPECT_EQ(screen->WaitKey(25), KeyOfChar('a'));
    EXPECT_EQ(screen->WaitKey(0), kNoKey);
    screen->Wait(100);
    Show("new page");
    EXPECT_EQ(screen->WaitKey(25), KeyOfChar('b'));
    EXPECT_TRUE(Exists("p.png"));
    screen->Wait(100);
    EXPECT_THROW(screen->WaitKey(25), ScreenClosed);
    EXPECT_FALSE(screen->HasFailed());
}

TEST_F(Script, LetsTimePassOverSeveralWaitsAndSeesANotice) {
    ASSERT_TRUE(Open("wait 60\nkey a\nawait 2 notice\nkey b"));
    const uint64_t start = TickMillis();
    EXPECT_EQ(screen->WaitKey(25), kNoKey);
    screen->Wait(25);
    EXPECT_EQ(screen->WaitKey(25), KeyOfChar('a'));
    EXPECT_EQ(TickMillis() - start, 60u);
    EXPECT_EQ(screen->WaitKey(500), kNoKey);
    Show("notice");
    screen->Wait(3000);
    EXPECT_EQ(TickMillis() - start, 3560u);
    Show("");
    EXPECT_THAT(KeysUntilClosed(), ElementsAre(KeyOfChar('b')));
    EXPECT_FALSE(screen->HasFailed());
}

TEST_F(Script, EndsAtAFailureAndTellsTheLineAndThePicture) {
    for (const std::string failing : {"expect 3", "refuse 8", "await 2 3", "save missing/p.png"}) {
        ASSERT_TRUE(Open("expect 18\n" + failing + "\nkey a"));
        Show("18");
        EXPECT_THAT(KeysUntilClosed(), ElementsAre());
        EXPECT_TRUE(screen->HasFailed());
        EXPECT_THROW(screen->Wait(0), ScreenClosed);
        EXPECT_THAT(reports.Take(), ::testing::MatchesRegex("s.txt:2: [^\n]*\n18\n")) << failing;
    }
}

TEST_F(Script, FindsAndPrintsWholeChineseCharacters) {
    // The two bytes in the middle of these are a character too.
    const std::string shown = "深圳";
    ASSERT_TRUE(Open("expect 圳\nrefuse " + shown.substr(1, 2) + "\nprint"));
    const std::vector<uint8_t> rows(32, 0x24);
    for (const int i : {0, 1})
        screen->GetPicture().Stamp({16 * i, 0}, {rows, 16, 16, shown.substr(2 * i, 2)}, kRed);
    ::testing::internal::CaptureStdout();
    KeysUntilClosed();
    EXPECT_EQ(::testing::internal::GetCapturedStdout(), common::ToUtf8("深圳\n"));
    EXPECT_FALSE(screen->HasFailed());
}

TEST_F(Script, FailsWhenTheProgramEndsBeforeAnythingButAWaitOrAPicture) {
    ASSERT_TRUE(Open("key a\nwait 5000\nsave p.png"));
    screen->WaitKey(25);
    EXPECT_FALSE(screen->HasFailed());
    ASSERT_TRUE(Open("key a\nwait 5000\nexpect x"));
    screen->WaitKey(25);
    EXPECT_TRUE(screen->HasFailed());
    EXPECT_THAT(reports.Take(), HasSubstr("s.txt:3: "));
}

TEST_F(Script, IsClosedByASignal) {
    for (const int signal : {SIGTERM, SIGINT}) {
        ASSERT_TRUE(Open("wait 5000"));
        raise(signal);
        EXPECT_THROW(screen->Wait(1), ScreenClosed);
        EXPECT_THROW(screen->WaitKey(0), ScreenClosed);
    }
}

}  // namespace
}  // namespace platform
