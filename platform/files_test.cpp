#include "platform/files.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "platform/test_folder.h"
#include "platform/test_share.h"
#include "platform/test_size_limit.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using common::BytesOf;
using testing::ElementsAre;

class FilesTest : public testing::Test {
protected:
    static std::string Content(const Path& path) {
        std::string content;
        EXPECT_EQ(ReadFile(path, content), kSuccess) << path.Text();
        return content;
    }

    static std::vector<std::string> Names(std::string_view pattern) {
        std::vector<FolderEntry> entries;
        ListFolder(pattern, entries);
        std::vector<std::string> names;
        for (const FolderEntry& entry : entries) names.push_back(entry.name);
        return names;
    }

    const TestFolder folder_;
};

TEST_F(FilesTest, RecordsAreWholeOrFail) {
    File file;
    ASSERT_EQ(file.Create("a"), kSuccess);
    EXPECT_EQ(file.Write(BytesOf("0123456789")), 10);
    EXPECT_EQ(file.WriteAt(8, BytesOf("abcd")), kSuccess);

    std::string record(4, ' ');
    const common::MutableBytes buffer = common::MutableBytesOf(record.data(), record.size());
    EXPECT_EQ(file.ReadAt(8, buffer), kSuccess);
    EXPECT_EQ(record, "abcd");
    EXPECT_EQ(file.ReadAt(9, buffer), kIncomplete);
    EXPECT_EQ(file.Seek(0, SeekFrom::kCurrent), 10);
    EXPECT_EQ(file.Read(buffer), 2);
    EXPECT_EQ(file.Read(buffer), 0);

    const FileSizeLimit limit(14);
    EXPECT_EQ(file.WriteAt(12, BytesOf("efgh")), SystemError(EFBIG));
}

TEST_F(FilesTest, OpensOnlyWhatIsAFile) {
    File file;
    EXPECT_EQ(file.Open("a", Access::kRead), kNotFound);
    EXPECT_EQ(file.Create("a"), kSuccess);
    EXPECT_EQ(file.Create("A"), kExists);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(file.Write(BytesOf("x")), kNotOpen);
    EXPECT_EQ(file.Open(".", Access::kRead), SystemError(EISDIR));
    EXPECT_FALSE(file.IsOpen());
}

TEST_F(FilesTest, ReadingUsesTheStringAgainAndLeavesNothingOld) {
    ReplaceFile("a", "new");
    std::string content(100, 'x');
    const void* const memory = content.data();
    EXPECT_EQ(ReadFile("a", content), kSuccess);
    EXPECT_EQ(content, "new");
    EXPECT_EQ(ReadFile("missing", content), kNotFound);
    EXPECT_EQ(content, "");
    EXPECT_EQ(content.data(), memory);
}

TEST_F(FilesTest, LockedRangesAreRefusedToOthers) {
    File first, second;
    ASSERT_EQ(first.Create("a"), kSuccess);
    ASSERT_EQ(second.Open("a", Access::kReadWrite), kSuccess);
    EXPECT_EQ(first.LockRange(10, 10), kSuccess);
    EXPECT_EQ(first.LockRange(10, 10), kSuccess);
    EXPECT_EQ(second.LockRange(19, 1), kWouldBlock);
    EXPECT_EQ(second.AskRange(19, 1), kWouldBlock);
    EXPECT_EQ(first.AskRange(19, 1), kSuccess);
    EXPECT_EQ(File().AskRange(19, 1), kNotOpen);
    EXPECT_EQ(second.LockRange(20, 1), kSuccess);
    EXPECT_EQ(first.UnlockRange(10, 10), kSuccess);
    EXPECT_EQ(second.LockRange(19, 1), kSuccess);
}

TEST_F(FilesTest, ReplacingFollowsLinksAndKeepsModeAndOwner) {
    ASSERT_EQ(CreateFolder("etc"), kSuccess);
    ASSERT_EQ(ReplaceFile("etc\\a.ini", "old"), kSuccess);
    ASSERT_EQ(chmod("etc/a.ini", 0640), 0);
    const bool mayGiveAway = chown("etc/a.ini", 1234, 1234) == 0;
    fs::create_symlink("etc/a.ini", "link");
    fs::create_symlink("etc/new.ini", "early");
    fs::create_symlink("circle", "circle");

    EXPECT_EQ(ReplaceFile("link", "new"), kSuccess);
    EXPECT_TRUE(fs::is_symlink("link"));
    EXPECT_EQ(Content("etc\\a.ini"), "new");
    struct stat status;
    ASSERT_EQ(stat("etc/a.ini", &status), 0);
    EXPECT_EQ(status.st_mode & 07777, 0640u);
    EXPECT_EQ(status.st_uid, mayGiveAway ? 1234u : geteuid());

    EXPECT_EQ(ReplaceFile("early", "new"), kSuccess);
    EXPECT_EQ(Content("etc\\new.ini"), "new");
    EXPECT_EQ(ReplaceFile("circle", "new"), SystemError(ELOOP));
    EXPECT_THAT(Names("etc\\*"), ElementsAre("a.ini", "new.ini"));
}

TEST_F(FilesTest, APrivateFileIsItsOwnersAloneAndGainsNoRight) {
    for (const auto& [before, after] : {std::pair(0664, 0600), {0444, 0400}}) {
        const std::string name = std::to_string(before);
        ASSERT_EQ(ReplaceFile(name, "kept"), kSuccess);
        fs::permissions(name, fs::perms(before));
        EXPECT_EQ(MakePrivate(name), kSuccess);
        EXPECT_EQ(fs::status(name).permissions(), fs::perms(after));
        EXPECT_EQ(Content(name), "kept");
    }
}

TEST_F(FilesTest, FailedRewritesLeaveTheOldFileAlone) {
    const std::string large(5000, 'x');
    ASSERT_EQ(ReplaceFile("large", large), kSuccess);
    ASSERT_EQ(ReplaceFile("a.ini", "old"), kSuccess);
    {
        const FileSizeLimit limit(4096);
        EXPECT_EQ(ReplaceFile("a.ini", large), SystemError(EFBIG));
        EXPECT_EQ(CopyFile("large", "a.ini", false), SystemError(EFBIG));
    }
    EXPECT_EQ(Content("a.ini"), "old");
    EXPECT_EQ(ReplaceFile("no\\a.ini", "new"), kNotFound);
    EXPECT_THAT(Names("*"), ElementsAre("a.ini", "large"));
}

TEST_F(FilesTest, ReplacingNeverCostsBothFiles) {
    const TestShare share;
    const auto openOld = [] {
        EXPECT_EQ(ReplaceFile("a", "old"), kSuccess);
        File reader;
        EXPECT_EQ(reader.Open("a", Access::kRead), kSuccess);
        return reader;
    };
    {
        std::thread reading([reader = openOld()]() mutable {
            SleepReal(200);
            reader.Close();
        });
        EXPECT_EQ(ReplaceFile("a", "new"), kSuccess);
        reading.join();
        EXPECT_EQ(Content("a"), "new");
    }
    const File reader = openOld();
    EXPECT_EQ(ReplaceFile("a", "newer"), kAccessDenied);
    ASSERT_EQ(Names("a*").size(), 1u);
    EXPECT_EQ(Content(Names("a*")[0]), "newer");
}

TEST_F(FilesTest, TellsOfAFileOnAShareWhatItIsNow) {
    const TestShare share;
    FileInfo info;
    for (const std::string content : {"1", "22", "333"}) {
        std::ofstream("a") << content;
        EXPECT_EQ(GetPresentInfo("a", info), kSuccess);
        EXPECT_EQ(info.size, std::ssize(content));
    }
}

TEST_F(FilesTest, ThreadsAppendWithoutWritingOverEachOther) {
    const TestShare share;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            for (int line = 0; line < 100; ++line) AppendToFile("a", "line\n");
        });
    threads.clear();
    EXPECT_EQ(Content("a").size(), 4 * 100 * 5u);
}

TEST_F(FilesTest, CopiesKeepTheTimeOfTheContent) {
    constexpr int64_t kTime = 1'000'000'000'000'000'007;
    ReplaceFile("a", "new");
    ReplaceFile("b", "old");
    File file;
    ASSERT_EQ(file.Open("a", Access::kWrite), kSuccess);
    ASSERT_EQ(file.SetTimes(-1, kTime), kSuccess);

    EXPECT_EQ(CopyFile("a", "b", true), kExists);
    EXPECT_EQ(Content("b"), "old");
    EXPECT_EQ(CopyFile("a", "b", false), kSuccess);
    EXPECT_EQ(Content("b"), "new");
    FileInfo info;
    ASSERT_EQ(GetFileInfo("b", info), kSuccess);
    EXPECT_EQ(info.modified, kTime);
}

TEST_F(FilesTest, RenamingRefusesAnExistingTarget) {
    ReplaceFile("a", "1");
    ReplaceFile("b", "2");
    EXPECT_EQ(RenameFile("a", "b"), kExists);
    EXPECT_EQ(Content("b"), "2");
    EXPECT_EQ(RenameFile("a", "c"), kSuccess);
    EXPECT_THAT(Names("*.*"), ElementsAre("b", "c"));
}

TEST_F(FilesTest, RenamingMovesFilesToOtherFileSystems) {
    char other[] = "/dev/shm/testXXXXXX";
    if (!mkdtemp(other)) GTEST_SKIP() << "no other file system";
    ReplaceFile("a", "1");
    const std::string target = std::string(other) + "/b";
    EXPECT_EQ(RenameFile("a", target), kSuccess);
    EXPECT_EQ(Content(target), "1");
    EXPECT_FALSE(Exists("a"));
    fs::remove_all(other);
}

TEST_F(FilesTest, ReadOnlyCanBeSetAndTakenBack) {
    ReplaceFile("a", "1");
    for (const bool readOnly : {true, false}) {
        EXPECT_EQ(SetReadOnly("a", readOnly), kSuccess);
        FileInfo info;
        ASSERT_EQ(GetFileInfo("a", info), kSuccess);
        EXPECT_EQ(info.isReadOnly, readOnly);
    }
}

TEST_F(FilesTest, CreatesAllFoldersOfAPath) {
    EXPECT_EQ(CreateFolders("Data\\a\\b\\"), kSuccess);
    EXPECT_EQ(CreateFolders(".\\data\\A\\c"), kSuccess);
    EXPECT_THAT(Names("Data\\a\\*.*"), ElementsAre("b", "c"));
    ReplaceFile("file", "");
    EXPECT_EQ(CreateFolders("file\\a"), SystemError(ENOTDIR));
    EXPECT_EQ(CreateFolder("data"), kExists);
}

TEST_F(FilesTest, EmptyingAFolderFollowsNoLink) {
    ASSERT_EQ(CreateFolders("tree/a/b"), kSuccess);
    ASSERT_EQ(CreateFolder("outside"), kSuccess);
    for (const char* name : {"tree/a/b/行情", "tree/.hidden", "outside/kept"}) ReplaceFile(name, "1");
    // Names that no Path can spell.
    fs::create_directories("tree/..\\outside/x");
    fs::create_directory("tree/A");
    fs::create_symlink("../../outside", "tree/a/link");
    fs::create_symlink("nothing", "tree/broken");
    fs::create_symlink("outside", "door");

    EXPECT_EQ(EmptyFolder("door\\"), SystemError(ENOTDIR));
    EXPECT_EQ(EmptyFolder("outside/kept"), SystemError(ENOTDIR));
    EXPECT_EQ(EmptyFolder("missing"), kNotFound);
    EXPECT_EQ(EmptyFolder("Tree"), kSuccess);
    EXPECT_TRUE(fs::is_empty("tree"));
    EXPECT_THAT(Names("outside/*"), ElementsAre("kept"));
}

TEST_F(FilesTest, ListsMatchingNamesInOrder) {
    const std::string longName(200, 'n');
    for (const std::string name : {"b.dbf", "A.DBF", "c.txt", "行情.dbf", "none"}) ReplaceFile(name, "12");
    ReplaceFile(longName, "");
    CreateFolder("folder");

    EXPECT_THAT(Names(".\\*.dbf"), ElementsAre("A.DBF", "b.dbf", "行情.dbf"));
    EXPECT_THAT(Names("*.*"), ElementsAre("A.DBF", "b.dbf", "c.txt", "folder", longName, "none", "行情.dbf"));
    std::vector<FolderEntry> entries;
    EXPECT_EQ(ListFolder("*.ini", entries), kNotFound);
    EXPECT_EQ(ListFolder("missing\\*", entries), kNotFound);
    ASSERT_EQ(ListFolder("行*", entries), kSuccess);
    EXPECT_EQ(entries[0].info.size, 2);
}

}  // namespace
}  // namespace platform
