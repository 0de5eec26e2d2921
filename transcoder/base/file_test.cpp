#include "transcoder/base/file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/ioctl.h>
#include <sys/stat.h>

#include <thread>

#include "platform/clock.h"
#include "platform/test_folder.h"
#include "transcoder/base/log.h"

namespace transcoder {
namespace {

using platform::ReplaceFile;
using platform::SeekFrom;
using testing::ElementsAre;
using testing::HasSubstr;

class MFileTest : public testing::Test {
 protected:
    ~MFileTest() override { g_nRWTimeOut = 0; }

    const platform::TestFolder folder_;
};

TEST_F(MFileTest, ReadsLines) {
    const struct {
        std::string content;
        std::vector<std::string> lines;
    } cases[] = {
        {"ab\r\ncd", {"ab", "cd"}},
        {"ab\ncd\r\n\r\nx", {"ab\ncd", "", "x"}},
        {std::string(5000, 'x') + "\r\ny", {std::string(4095, 'x'), std::string(905, 'x'), "y"}},
    };
    for (const auto& [content, lines] : cases) {
        ASSERT_EQ(ReplaceFile("a", content), platform::kSuccess);
        MFile file;
        ASSERT_EQ(file.Open("a", kFileRead | kFileShared), platform::kSuccess);
        MString line;
        for (const std::string& expected : lines) {
            EXPECT_EQ(file.ReadLine(line), 1);
            EXPECT_EQ(line, MString(expected));
        }
        EXPECT_EQ(file.ReadLine(line), 0);
        EXPECT_EQ(file.ReadLine(), MString());
        file.Close();
        EXPECT_EQ(file.ReadLine(line), platform::kNotOpen);
    }
}

TEST_F(MFileTest, ReOpensWhatCouldNotBeOpened) {
    MFile file;
    EXPECT_EQ(file.Open("a", kFileRead | kFileWrite), platform::kNotFound);
    ReplaceFile("a", "123");
    EXPECT_EQ(file.ReOpen(), platform::kSuccess);
    EXPECT_EQ(file.WriteAt(3, "45", 2), platform::kSuccess);
    EXPECT_EQ(file.GetLength(), 5);
    file.Close();
    EXPECT_TRUE(Failed(file.ReOpen()));
}

TEST_F(MFileTest, EndsTheFileWhereAsked) {
    MFile file;
    ASSERT_EQ(file.Create("a"), platform::kSuccess);
    EXPECT_EQ(file.WriteLine("行情"), 6);
    EXPECT_EQ(file.SetLength(100), platform::kSuccess);
    EXPECT_EQ(file.Seek(0, SeekFrom::kCurrent), 100);
    EXPECT_EQ(file.Seek(-96, SeekFrom::kEnd), 4);
    EXPECT_EQ(file.SetEndOfFile(), platform::kSuccess);
    EXPECT_EQ(file.GetLength(), 4);
}

TEST_F(MFileTest, SetsTimesOneByOne) {
    const MDateTime written(2024, 2, 29, 9, 30, 1);
    const MDateTime accessed(2024, 3, 1, 0, 0, 0);
    MFile file;
    ASSERT_EQ(file.Create("a"), platform::kSuccess);
    EXPECT_EQ(file.SetModifyTime(written), platform::kSuccess);
    EXPECT_EQ(file.SetAccessTime(accessed), platform::kSuccess);
    EXPECT_EQ(file.GetModifyTime(), written);
    EXPECT_EQ(file.GetAccessTime(), accessed);
    EXPECT_EQ(file.SetModifyTime(MDateTime(-1)), platform::kBadArgument);
    EXPECT_EQ(file.SetCreateTime(written), platform::SystemError(ENOTSUP));
}

TEST_F(MFileTest, LogsTransfersThatTakeTooLong) {
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    CreateLogDirectory();
    g_nRWTimeOut = 5;
    platform::ManualClock clock({2024, 2, 29, 9, 30, 0});
    std::thread writer([&] {
        platform::File pipe;
        EXPECT_EQ(pipe.Open("pipe", platform::Access::kWrite), platform::kSuccess);
        pipe.Write(common::BytesOf("fast"));
        pipe.Write(common::BytesOf("sl"));
        // The second read has begun when the pipe is empty.
        for (int waiting = 1; waiting > 0;) ioctl(pipe.Handle(), FIONREAD, &waiting);
        clock.Advance(5001);
        pipe.Write(common::BytesOf("ow"));
    });
    MFile file;
    ASSERT_EQ(file.Open("pipe", kFileRead), platform::kSuccess);
    char text[4];
    EXPECT_EQ(file.Read(text, sizeof(text)), 4);
    EXPECT_FALSE(platform::Exists("log\\e240229.log"));
    EXPECT_EQ(file.Read(text, sizeof(text)), 4);
    writer.join();

    std::string log;
    ASSERT_EQ(platform::ReadFile("log\\e240229.log", log), platform::kSuccess);
    EXPECT_THAT(log, HasSubstr("Read [pipe] TimeOut[5sec]"));
}

TEST_F(MFileTest, FindsEntriesWithWholeNames) {
    const std::string longName = std::string(200, 'n') + ".dat";
    ReplaceFile(longName, "123");
    MFile::CreateDir("folder.dat");
    MFile::SetAttributes(longName, kAttributeReadOnly);

    MFindFile search;
    MFindFileInfo info;
    EXPECT_EQ(search.FindFirst(".\\*.DAT", info), 1);
    EXPECT_EQ(info.name, "folder.dat");
    EXPECT_EQ(info.attributes, kAttributeFolder);
    EXPECT_EQ(search.FindNext(info), 1);
    EXPECT_EQ(info.name, longName);
    EXPECT_EQ(info.attributes, kAttributeReadOnly);
    EXPECT_EQ(info.size, 3);
    EXPECT_LT(info.written.SecondsSince(), 60);
    EXPECT_EQ(search.FindNext(info), -1);
    EXPECT_EQ(search.FindFirst("*.txt", info), -1);
    EXPECT_EQ(MFile::GetAttributes("missing"), kAllAttributes);
}

}  // namespace
}  // namespace transcoder
