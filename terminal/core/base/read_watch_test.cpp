#include "terminal/core/base/read_watch.h"

#include <gmock/gmock.h>

#include "terminal/core/base/dbf_table.h"
#include "terminal/core/base/record_file.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

TEST(IfAllWasRead, TriesAgainAtOnceUnlessTheFailureTookLong) {
    const TestRoot root;
    platform::ManualClock clock({2024, 3, 5, 10});
    platform::CreateFolder("FILE");
    int tries = 0;
    const auto read = [&](int64_t millis) {
        return IfAllWasRead([&] {
            clock.Advance(millis);
            RecordFile::Open("FILE");
            return ++tries;
        });
    };
    EXPECT_FALSE(read(0));
    EXPECT_FALSE(read(1000));
    platform::RemoveFolder("FILE");
    PutFile("FILE", "");
    const ReadWatch watch;
    EXPECT_FALSE(read(0));
    EXPECT_EQ(tries, 2);
    EXPECT_TRUE(watch.HasFailed()) << "the page counts as incomplete";
    clock.Advance(30'000);
    EXPECT_EQ(read(0), 3);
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
