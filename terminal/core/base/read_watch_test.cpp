#include "terminal/core/base/read_watch.h"

#include <gmock/gmock.h>

#include "platform/clock.h"
#include "terminal/core/base/dbf_table.h"
#include "terminal/core/base/record_file.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

TEST(ReadShared, OnlyWhatFailedSlowlyPauses) {
    const TestRoot root;
    platform::ManualClock clock({2024, 3, 5, 10});
    PutFile(DataPath("NEWS\\PMD1.TXT"), "");
    // As a folder on a server that is off.
    std::filesystem::create_symlink("DEVIRO", "../../SYSDATA/DEVIRO");
    const auto isTried = [&](const std::string& name, int64_t millis = 0) {
        bool isMade = false;
        const ReadWatch watch;
        ReadShared(DataPath(name), [&] {
            isMade = true;
            clock.Advance(millis);
            return platform::kAccessDenied;
        });
        EXPECT_TRUE(watch.HasFailed()) << "the page counts as incomplete";
        return isMade;
    };
    EXPECT_TRUE(isTried("DEVIRO\\SHASE\\INFO2\\600000.RID"));
    EXPECT_TRUE(isTried("DEVIRO\\SHASE\\INFO2\\600000.RID", 300)) << "the first failure was quick";
    EXPECT_TRUE(isTried("NEWS\\PMD1.TXT", 300));
    PutFile(DataPath("HISTORY\\SZNSE\\DAY\\000001.DAY"), "");
    for (const char* const file : {"000001.DAY", "000002.DAY", "000003.DAY", "000004.DAY"})
        EXPECT_EQ(isTried(std::string("HISTORY\\SZNSE\\DAY\\") + file, 300),
                  file != std::string("000004.DAY"))
            << "not each file of a folder";
    for (const bool isOver : {false, true}) {
        EXPECT_EQ(isTried("deviro/20240305.IDX"), isOver);
        EXPECT_EQ(isTried("NEWS\\PMD1.TXT"), isOver);
        EXPECT_TRUE(isTried("NEWS\\20240305.IDX"));
        EXPECT_TRUE(isTried("HISTORY\\SHASE\\DAY\\600000.DAY"));
        clock.Advance(20'000);
        EXPECT_TRUE(isTried(isOver ? "ZADA\\2.IDX" : "ZADA\\1.IDX", 300)) << "puts off none of them";
        clock.Advance(10'000);
    }
}

TEST(ReadWatch, LearnsOfEveryReaderWhatItDidWithout) {
    const TestRoot root;
    const std::pair<const char*, std::function<void(const std::string&)>> readers[] = {
        {"records", [](const std::string& path) { RecordFile::Open(path); }},
        {"table", [](const std::string& path) { DbfTable::DbfOpen(path); }},
        {"text", [](const std::string& path) { TextScanner::Open(path); }}};
    for (const auto& [name, read] : readers) {
        const std::string path = DataPath(name);
        const auto unread = [&] {
            const ReadWatch watch;
            read(path);
            read(path);
            return watch.UnreadFiles();
        };
        EXPECT_THAT(unread(), ::testing::IsEmpty()) << "missing";
        platform::CreateFolder(path);
        EXPECT_THAT(unread(), ::testing::ElementsAre(path)) << "in error";
        platform::RemoveFolder(path);
        for (const char* const folder : {"../../SYSDATA", "../../SYSCFG"}) {
            std::filesystem::rename(folder, "AWAY");
            EXPECT_THAT(unread(), ::testing::ElementsAre(path)) << folder;
            std::filesystem::rename("AWAY", folder);
        }
    }
    const std::string cut = DataPath("cut");
    PutFile(cut, "\3");
    const ReadWatch watch;
    DbfTable::DbfOpen(cut);
    EXPECT_THAT(watch.UnreadFiles(), ::testing::ElementsAre(cut)) << "while it is being rewritten";
}

}  // namespace
}  // namespace terminal
