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

TEST_F(ScreenDumpTest, GoesOnAloneBehindAFailureOfTheServer) {
    const std::string folder = platform::Path(platform::FolderPart(path)).Real();
    std::filesystem::rename(folder, "aside");
    // Nothing can be asked in such a folder, not even for what is missing.
    std::filesystem::create_symlink(folder, folder);
    const auto begin = std::chrono::steady_clock::now();
    SaveScreenDump(terminal);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2)) << "keys wait";
    EXPECT_EQ(screen.bells, 0);
    std::filesystem::create_symlink(std::filesystem::absolute("aside"), "link");
    std::filesystem::rename("link", folder);
    EXPECT_TRUE(platform::Eventually([&] { return terminal.savingDump->HasEnded(); }));
    EXPECT_NE(ReadWhole(path), "older");
}

TEST_F(ScreenDumpTest, DoesNotRingWhenTheDiskIsFull) {
    const platform::FileSizeLimit limit(100'000);
    SaveScreenDump(terminal);
    EXPECT_EQ(ReadWhole(path), "older");
    EXPECT_EQ(screen.bells, 0);
}

}  // namespace
}  // namespace terminal
