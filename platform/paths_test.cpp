#include "platform/paths.h"

#include <gtest/gtest.h>

#include <fstream>

#include "common/text.h"
#include "platform/test_folder.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

void MakeFile(const std::string& real) { std::ofstream(real) << "x"; }

TEST(PathsTest, FindsWhatSettingsMean) {
    const TestFolder folder;
    const std::string chinese = common::ToUtf8("行情");
    // Its second byte is a backslash.
    const std::string backslash = common::ToUtf8("運");
    fs::create_directories("Data/" + chinese);
    fs::create_directories("Data/" + backslash);
    MakeFile("Data/" + chinese + "/Now.DAT");
    MakeFile("Data/" + backslash + "/b");
    MakeFile("Data/twice");
    MakeFile("Data/Twice");
    MakeFile("Data/深圳");

    const struct {
        std::string spelled;
        std::string real;
    } cases[] = {
        {"Data/" + chinese + "/Now.DAT", "Data/" + chinese + "/Now.DAT"},
        {"data\\行情\\now.dat", "Data/" + chinese + "/Now.DAT"},
        {".\\DATA\\\\..\\data/行情\\", "./Data/../Data/" + chinese},
        {"data\\運\\B", "Data/" + backslash + "/b"},
        {"data\\twice", "Data/twice"},
        {"data\\Twice", "Data/Twice"},
        {"data\\TWICE", "Data/Twice"},
        {"data\\深圳", "Data/深圳"},
        {"data\\New\\行情.Txt", "Data/New/" + chinese + ".Txt"},
        {"", ""},
    };
    for (const auto& [spelled, real] : cases) {
        EXPECT_EQ(Path(spelled).Real(), real) << spelled;
        EXPECT_EQ(Path(spelled).Text(), spelled);
    }
    EXPECT_EQ(Path("\\").Real(), "/");
    EXPECT_EQ(Path(CurrentFolder() + "DATA").Real(), (fs::current_path() / "Data").string());
}

TEST(PathsTest, LooksAgainForAFolderThatWasRenamed) {
    const TestFolder folder;
    for (const std::string real : {"Data", "dATA", "DATA"}) {
        fs::create_directory(real);
        MakeFile(real + "/now.dat");
        EXPECT_EQ(Path("data\\NOW.DAT").Real(), real + "/now.dat");
        EXPECT_EQ(Path("data\\New.dat").Real(), real + "/New.dat");
        fs::remove_all(real);
    }
    EXPECT_EQ(Path("data\\NOW.DAT").Real(), "data/NOW.DAT");
}

TEST(PathsTest, FolderTakesNamesAsTheyAre) {
    const TestFolder folder;
    fs::create_directory("Data");
    MakeFile("Data/Now.dat");

    for (const std::string spelled : {"data", "data\\"}) {
        const Path file = Folder(spelled).File("now.dat");
        EXPECT_EQ(file.Real(), "Data/now.dat");
        EXPECT_EQ(file.Text(), "data\\now.dat");
    }
    EXPECT_EQ(Folder().File("行情").Real(), common::ToUtf8("行情"));
}

TEST(PathsTest, SplitsBehindTheLastSeparator) {
    const struct {
        std::string_view path, folder, name;
    } cases[] = {{"c:\\a/b.txt", "c:\\a/", "b.txt"},
                 {"b.txt", "", "b.txt"},
                 {"a\\運", "a\\", "運"},
                 {"a\\", "a\\", ""}};
    for (const auto& [path, folder, name] : cases) {
        EXPECT_EQ(FolderPart(path), folder);
        EXPECT_EQ(FileNamePart(path), name);
    }
}

bool FindsStateFolders() {
    const struct {
        const char *state, *home, *folder;
    } cases[] = {{"/state", "/home/a", "/state/"},
                 {"", "/home/a/", "/home/a/.local/state/"},
                 {"relative", "/a", "/a/.local/state/"},
                 {"", "", ""}};
    for (const auto& [state, home, folder] : cases) {
        setenv("XDG_STATE_HOME", state, 1);
        setenv("HOME", home, 1);
        if (AccountStateFolder() != folder) return false;
    }
    clearenv();
    return AccountStateFolder().empty();
}

TEST(PathsDeathTest, TheStateFolderFollowsTheEnvironment) {
    EXPECT_EXIT(_exit(FindsStateFolders() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace platform
