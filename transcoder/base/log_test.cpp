#include "transcoder/base/log.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/report.h"
#include "platform/test_folder.h"
#include "platform/test_size_limit.h"

namespace transcoder {
namespace {

class LogTest : public testing::Test {
protected:
    void TearDown() override { TraceLogEnabled = 0; }

    static std::string Content(const char* file) {
        std::string content;
        platform::ReadFile(std::string(".\\log\\") + file, content);
        return content;
    }

    const platform::TestFolder folder_;
    platform::ManualClock clock_{{2024, 3, 5, 9, 7, 3}};
};

TEST_F(LogTest, EachTypeHasItsFileAndForm) {
    ASSERT_TRUE(CreateLogDirectory());
    clock_.Advance(45);
    EXPECT_EQ(WriteLog(kLogEvent, "dropped"), 1);
    TraceLogEnabled = 1;
    for (int type = -1; type <= 5; ++type) EXPECT_EQ(WriteLog(type, "深圳\nend"), 1);
    EXPECT_EQ(WriteWarningLog(""), 1);

    EXPECT_EQ(Content("s240305.log"), "[SYS]09:07:03.045 深圳\r\nend\r\n");
    EXPECT_EQ(Content("e240305.log"),
              "[FATAL]09:07:03.045 深圳\r\nend\r\n"
              "[ERROR]09:07:03.045 深圳\r\nend\r\n"
              "[WARNNING]09:07:03.045 深圳\r\nend\r\n"
              "[WARNNING]09:07:03.045 \r\n");
    EXPECT_EQ(Content("t240305.log"), "[EVENT]09:07:03:045 深圳\r\nend\r\n");
}

TEST_F(LogTest, OpensAnewAfterMidnightAndWhenTheFileOrItsFolderIsGone) {
    EXPECT_TRUE(CreateLogDirectory());
    EXPECT_FALSE(CreateLogDirectory());
    std::filesystem::remove_all("log");

    clock_.SetTime({2024, 12, 31, 23, 59, 59});
    clock_.Advance(999);
    EXPECT_EQ(WriteLog(kLogSystem, "old year"), 1);
    clock_.Advance(2);
    EXPECT_EQ(WriteLog(kLogSystem, "deleted"), 1);
    ASSERT_EQ(platform::DeleteFile(".\\log\\s250101.log"), 1);
    EXPECT_EQ(WriteLog(kLogSystem, "new year"), 1);

    EXPECT_EQ(Content("s241231.log"), "[SYS]23:59:59.999 old year\r\n");
    EXPECT_EQ(Content("s250101.log"), "[SYS]00:00:00.001 new year\r\n");
}

TEST_F(LogTest, LongFormattedTextsAreCutBetweenCharacters) {
    CreateLogDirectory();
    EXPECT_EQ(WriteLogFormat(kLogSystem, "%s%d", std::string(3000, 'a').c_str(), 1), 1);
    EXPECT_EQ(WriteLogFormat(kLogError, "%s深圳", std::string(2044, 'a').c_str()), 1);
    EXPECT_EQ(Content("s240305.log"), "[SYS]09:07:03.000 " + std::string(2047, 'a') + "\r\n");
    EXPECT_EQ(Content("e240305.log"), "[ERROR]09:07:03.000 " + std::string(2044, 'a') + "深\r\n");
}

TEST_F(LogTest, ARecurringMessageIsWrittenAgainAfterMoreThan30Seconds) {
    CreateLogDirectory();
    const auto isWritten = [](uint32_t code) {
        const size_t before = Content("e240305.log").size();
        EXPECT_EQ(WriteLogLimited(kLogError, code, "failed"), 1);
        return Content("e240305.log").size() > before;
    };
    EXPECT_TRUE(isWritten(1));
    clock_.Advance(30'000);
    EXPECT_FALSE(isWritten(1));
    clock_.Advance(1'000);
    EXPECT_TRUE(isWritten(1));

    // 16 codes are remembered; one that was held back counts as recent.
    for (uint32_t code = 2; code <= 16; ++code) EXPECT_TRUE(isWritten(code));
    EXPECT_FALSE(isWritten(1));
    EXPECT_TRUE(isWritten(17));
    EXPECT_FALSE(isWritten(1));
    EXPECT_TRUE(isWritten(2));
}

TEST_F(LogTest, TheFirstLinesThatFindNoRoomAreWrittenWhenThereIsSome) {
    CreateLogDirectory();
    WriteLog(kLogError, "before");
    const std::string text(1000, 'x');
    {
        const platform::FileSizeLimit full(0);
        EXPECT_EQ(WriteLog(kLogError, "why"), 0);
        EXPECT_EQ(WriteLog(kLogSystem, "then"), 0);
        for (int i = 0; i < 100; ++i) WriteLog(kLogSystem, text + std::to_string(i));
        for (int i = 0; i < 100; ++i) WriteLog(kLogError, "why");
    }
    clock_.Advance(1000);
    EXPECT_EQ(WriteLog(kLogError, "after"), 1);
    WriteLog(kLogError, "later");

    EXPECT_EQ(
        Content("e240305.log"),
        "[ERROR]09:07:03.000 before\r\n[ERROR]09:07:03.000 why\r\n[WARNNING]日志无法写入,丢失[136]条\r\n"
        "[ERROR]09:07:04.000 after\r\n[ERROR]09:07:04.000 later\r\n");
    const std::string system = Content("s240305.log");
    EXPECT_TRUE(system.starts_with("[SYS]09:07:03.000 then\r\n[SYS]09:07:03.000 xxx"));
    EXPECT_EQ(std::ranges::count(system, '\n'), 1 + 64);
}

TEST_F(LogTest, ThreadsWriteWholeLines) {
    CreateLogDirectory();
    constexpr int kLines = 100;
    std::vector<std::jthread> threads;
    for (const char letter : {'a', 'b', 'c', 'd'}) {
        threads.emplace_back([text = std::string(500, letter)] {
            for (int i = 0; i < kLines; ++i) WriteLog(kLogSystem, text);
        });
    }
    threads.clear();

    const std::string content = Content("s240305.log");
    for (const char letter : {'a', 'b', 'c', 'd'}) {
        const std::string line = "[SYS]09:07:03.000 " + std::string(500, letter) + "\r\n";
        int found = 0;
        for (size_t at = 0; (at = content.find(line, at)) != content.npos; at += line.size()) ++found;
        EXPECT_EQ(found, kLines);
    }
}

TEST_F(LogTest, TakesReportsOfTheLowerLibraries) {
    CreateLogDirectory();
    ConnectReports();
    platform::Report(platform::Severity::kInformation, "started");
    platform::Report(platform::Severity::kWarning, "slow");
    platform::Report(platform::Severity::kError, "failed");
    platform::SetReportHook(nullptr);
    EXPECT_EQ(Content("s240305.log"), "[SYS]09:07:03.000 started\r\n");
    EXPECT_EQ(Content("e240305.log"), "[WARNNING]09:07:03.000 slow\r\n[ERROR]09:07:03.000 failed\r\n");
}

}  // namespace
}  // namespace transcoder
