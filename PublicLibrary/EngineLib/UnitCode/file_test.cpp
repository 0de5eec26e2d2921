#include "PublicLibrary/EngineLib/UnitCode/file.h"

#include <gtest/gtest.h>

#include "common/checksum.h"
#include "platform/test_folder.h"
#include "platform/test_size_limit.h"

namespace engine {
namespace {

using platform::ReplaceFile;

constexpr int32_t kReading = MFileRead | MFileShareRead | MFileShareWrite;
constexpr int32_t kWriting = kReading | MFileWrite;

class FileTest : public testing::Test {
protected:
    void OpenWith(const std::string& content) {
        ASSERT_EQ(ReplaceFile("a", content), kSuccess);
        ASSERT_EQ(file_.Open("a", kReading), kSuccess);
    }

    const platform::TestFolder folder_;
    MFile file_;
    char buffer_[512] = "old";
};

TEST_F(FileTest, IsClosedAfterAFailedOpenAndThenGivesTheLibrarysCodes) {
    ASSERT_EQ(file_.Create(".\\a", kWriting), kSuccess);
    EXPECT_EQ(file_.GetPath(), ".\\a");
    EXPECT_EQ(file_.Create("A", kWriting), platform::kExists);
    EXPECT_EQ(file_.Open("missing", kReading), platform::kNotFound);
    EXPECT_EQ(file_.GetPath(), "");

    for (const Result result : {file_.Read(buffer_, 1), file_.ReadLine(buffer_, 9)})
        EXPECT_EQ(result, Failure(0xA0000006));
    for (const Result result : {file_.Write("x", 1), file_.WriteLine("x"), file_.Seek(0, kFromStart)})
        EXPECT_EQ(result, Failure(0xA0000007));
    for (const Result result : {file_.SetLength(0), file_.Truncate(), file_.GetLength()})
        EXPECT_EQ(result, Failure(0xA0000008));
    EXPECT_EQ(file_.Seek64(0, 0, kFromStart), Failure(0xA0000007));
    EXPECT_EQ(file_.LockRange(0, 1), platform::kNotOpen);
    EXPECT_FALSE(file_.Flush());
    EXPECT_TRUE(file_.GetLastWriteTime().IsEmpty());
}

TEST_F(FileTest, ReadsLinesWithTheirRunOfLineEnds) {
    const std::vector<std::string> cases[] = {
        {"abc\r\n\r\n", "def"},
        {"\n", "a\r", "b\n\n\r"},
        {std::string(511, 'x'), std::string(89, 'x')},
        {std::string(510, 'x') + "\r", "\n", "y"},
    };
    for (const auto& lines : cases) {
        std::string content;
        for (const std::string& line : lines) content += line;
        OpenWith(content);
        for (const std::string& line : lines) {
            EXPECT_EQ(file_.ReadLine(buffer_, sizeof(buffer_)), std::ssize(line));
            EXPECT_EQ(buffer_, line);
        }
        EXPECT_EQ(file_.ReadLine(buffer_, sizeof(buffer_)), 0);
        EXPECT_EQ(buffer_, lines.back());
    }
    EXPECT_EQ(file_.ReadLine(buffer_, 0), kBadArgument);
}

TEST_F(FileTest, TrimsLineTextsOfMoreThanTwoBytes) {
    OpenWith("\r\n a \t\r\nb\n0123456789");
    for (const char* line : {"\r\n", " a", "b\n", "0123456", "789", ""})
        EXPECT_STREQ(file_.ReadLineText(8).GetBuffer(), line);
}

TEST_F(FileTest, WritesSeeksAndEnds) {
    ASSERT_EQ(file_.Create("a", kWriting), kSuccess);
    EXPECT_EQ(file_.WriteLine("abc"), 2);
    EXPECT_EQ(file_.WriteLine(MString("de")), 4);
    EXPECT_EQ(file_.SetLength(20), kSuccess);
    EXPECT_EQ(file_.Seek(-13, kFromCurrent), 7);
    EXPECT_EQ(file_.Truncate(), kSuccess);
    EXPECT_EQ(file_.Seek(-6, kFromEnd), 1);
    EXPECT_EQ(file_.GetLength(), 7);
    EXPECT_EQ(file_.ReadExact(buffer_, 5), 5);
    EXPECT_STREQ(buffer_, "bc\r\nd");
    EXPECT_EQ(file_.ReadExact(buffer_, 2), kFileReadFailed);
    EXPECT_EQ(file_.Seek(-1, kFromStart), platform::kBadArgument);
    EXPECT_EQ(file_.Seek(0, 3), platform::kBadArgument);

    const platform::FileSizeLimit limit(10);
    EXPECT_EQ(file_.WriteExact("12", 2), 2);
    EXPECT_EQ(file_.WriteExact("34", 2), kFileWriteFailed);
    OpenWith("1");
    EXPECT_TRUE(Failed(file_.Write("2", 1)));
}

TEST_F(FileTest, TellsNoWrongPositionOrLengthOfAHugeFile) {
    ASSERT_EQ(file_.Create("a", kWriting), kSuccess);
    EXPECT_EQ(file_.Seek64(-1, 1, kFromStart), 0x1FFFFFFFF);
    EXPECT_EQ(file_.Seek64(-0x7FFFFFFF, -1, kFromCurrent), 0x180000000);
    EXPECT_EQ(file_.Seek64(5, 1, kFromStart), 0x100000005);
    ASSERT_EQ(file_.Truncate(), kSuccess);
    EXPECT_TRUE(Failed(file_.Seek(0, kFromEnd)));
    EXPECT_TRUE(Failed(file_.GetLength()));
    EXPECT_EQ(MFile::GetFileLength("a"), -1);
}

TEST_F(FileTest, TellsTimesAndSizesByHandleByPathAndInASearch) {
    const MDateTime written(2024, 2, 29, 9, 30, 1);
    const MDateTime accessed(2024, 3, 1, 0, 0, 0);
    OpenWith("123");
    EXPECT_EQ(file_.SetLastWriteTime(written), kSuccess);
    EXPECT_EQ(file_.SetLastAccessTime(accessed), kSuccess);
    EXPECT_EQ(file_.GetLastWriteTime(), written);
    EXPECT_EQ(file_.GetLastAccessTime(), accessed);

    int32_t size = 0, time = 0;
    EXPECT_TRUE(MFile::GetFileInfo("a", size, time));
    EXPECT_FALSE(MFile::GetFileInfo("missing", size, time));
    EXPECT_EQ(size, 3);
    EXPECT_EQ(time, written.GetSeconds());
    EXPECT_EQ(MFile::GetModifyTime("a"), time);
    EXPECT_EQ(MFile::GetModifyTime("missing"), -1);

    MFindFileInfo info;
    ASSERT_EQ(MFindFile().FindFirst("a", info), kSuccess);
    EXPECT_EQ(info.size, 3u);
    EXPECT_EQ(info.modified, written);
    EXPECT_EQ(info.accessed, accessed);
}

TEST_F(FileTest, SearchesAFolder) {
    const std::string longName(200, 'n');
    MFile::CreateDirectories("top\\sub");
    ReplaceFile("top/" + longName, "");
    MFindFile search;
    MFindFileInfo info;
    ASSERT_EQ(search.FindFirst("top\\*.*", info), kSuccess);
    EXPECT_EQ(info.name, longName);
    EXPECT_EQ(info.kind, 1u);
    ASSERT_EQ(search.FindNext(info), kSuccess);
    EXPECT_EQ(info.kind, 2u);
    EXPECT_EQ(search.FindNext(info), platform::kNotFound);

    ASSERT_EQ(search.FindFirst("top\\*.*", info), kSuccess);
    EXPECT_EQ(search.FindFirst("missing\\*.*", info), platform::kNotFound);
    EXPECT_TRUE(Failed(search.FindNext(info)));
}

TEST_F(FileTest, CreatesAndRemovesTrees) {
    EXPECT_EQ(MFile::CreateDirectories("logs"), kSuccess);
    EXPECT_EQ(MFile::CreateDirectories(".\\logs\\x\\y"), kSuccess);
    EXPECT_EQ(MFile::CreateDirectories("logs/x/y"), platform::kExists);
    EXPECT_EQ(MFile::CreateDirectories("logs\\Statics\\"), platform::kExists);
    ASSERT_EQ(ReplaceFile("logs/Statics/file", ""), kSuccess);
    EXPECT_EQ(MFile::CreateDirectories("logs/Statics/file/a/b"), platform::SystemError(ENOTDIR));

    std::filesystem::create_symlink("logs", "link");
    EXPECT_TRUE(Failed(MFile::RemoveDirectoryTree("link")));
    EXPECT_TRUE(MFile::Exists("logs/x/y"));
    EXPECT_EQ(MFile::RemoveDirectoryTree("logs"), kSuccess);
    EXPECT_FALSE(MFile::Exists("logs"));
}

TEST_F(FileTest, ChecksWholeFilesAcrossBlocks) {
    const std::string content = std::string(10000, '\xFE') + "\x7F";
    ReplaceFile("a", content);
    EXPECT_EQ(MFile::FileByteSum("a"), -20000 + 127);
    EXPECT_EQ(MFile::FileCrc32("a"), common::Crc32(common::BytesOf(content), 0));
    EXPECT_EQ(MFile::FileByteSum("missing"), 0);
}

}  // namespace
}  // namespace engine
