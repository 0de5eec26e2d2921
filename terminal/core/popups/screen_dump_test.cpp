#include "terminal/core/popups/screen_dump.h"

#include "platform/test_size_limit.h"
#include "platform/test_wait.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

class ScreenDumpTest : public TerminalTest {
protected:
    ScreenDumpTest() { PutFile(path, "older"); }

    const std::string path = RootPath("USER2\\NODE\\RUKD\\SCRDUMP.BMP");
};

TEST_F(ScreenDumpTest, WritesTheWholePictureAndRings) {
    SaveScreenDump(terminal);
    EXPECT_EQ(ReadWhole(path).size(), 118u + 480 * 320);
    EXPECT_EQ(screen.bells, 1);
}

TEST_F(ScreenDumpTest, WritesNothingForAGuest) {
    session.user.mode = LoginMode::kAnonymous;
    SaveScreenDump(terminal);
    EXPECT_EQ(ReadWhole(path), "older");
    EXPECT_EQ(screen.bells, 1);
}

TEST_F(ScreenDumpTest, IsRefusedWhileAnEarlierOneWaitsForTheServer) {
    std::atomic<bool> isBack = false;
    terminal.savingDump = StartDiskTask(path, [&] {
        while (!isBack) platform::SleepReal(1);
        return platform::kSuccess;
    });
    SaveScreenDump(terminal);
    EXPECT_EQ(screen.bells, 0);
    isBack = true;
    EXPECT_TRUE(platform::Eventually([&] { return terminal.savingDump->HasEnded(); }));
    EXPECT_EQ(ReadWhole(path), "older");
    SaveScreenDump(terminal);
    EXPECT_EQ(screen.bells, 1);
}

TEST_F(ScreenDumpTest, DoesNotRingWhenTheDiskIsFull) {
    const platform::FileSizeLimit limit(100'000);
    SaveScreenDump(terminal);
    EXPECT_EQ(ReadWhole(path), "older");
    EXPECT_EQ(screen.bells, 0);
}

}  // namespace
}  // namespace terminal
