/*
 * Runs the readers of records, tables and texts on a path in several states and checks which paths
 * a ReadWatch then holds. Folders are really moved and put back within the loop, so each reader
 * starts from a whole root.
 */
#include "terminal/core/base/read_watch.h"

#include <gmock/gmock.h>

#include "terminal/core/base/dbf_table.h"
#include "terminal/core/base/record_file.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

std::vector<std::string> PathsOf(const ReadWatch& watch) {
    std::vector<std::string> paths;
    for (const UnreadFile& file : watch.UnreadFiles()) paths.push_back(file.path);
    return paths;
}

TEST(ReadWatch, LearnsOfEveryReaderWhatItDidWithout) {
    const TestRoot root;
    const std::pair<const char*, std::function<void(const std::string&)>> readers[] = {
        {"records", [](const std::string& path) { RecordFile::Open(path); }},
        {"table", [](const std::string& path) { DbfTable::DbfOpen(path); }},
        {"text", [](const std::string& path) { TextScanner::Open(path); }}};
    for (const auto& [name, read] : readers) {
        const std::string path = DataPath(name);
        // Reads twice, so that a path noted twice would show. The watch is new for each state.
        const auto unread = [&] {
            const ReadWatch watch;
            read(path);
            read(path);
            return PathsOf(watch);
        };
        EXPECT_THAT(unread(), ::testing::IsEmpty()) << "missing";
        // A folder in the file's place makes reading fail in another way than by a missing file.
        platform::CreateFolder(path);
        EXPECT_THAT(unread(), ::testing::ElementsAre(path)) << "in error";
        platform::RemoveFolder(path);
        // Only the settings are away now. The path belongs to the other tree, so it is still just
        // missing.
        std::filesystem::rename("../../SYSCFG", "AWAY");
        EXPECT_THAT(unread(), ::testing::IsEmpty()) << "its own share is there";
        std::filesystem::rename("../../SYSDATA", "AWAY/SYSDATA");
        EXPECT_THAT(unread(), ::testing::ElementsAre(path)) << "away with its share";
        // Back in reverse order, since SYSDATA lies within AWAY by now.
        std::filesystem::rename("AWAY/SYSDATA", "../../SYSDATA");
        std::filesystem::rename("AWAY", "../../SYSCFG");
    }
    const std::string cut = DataPath("cut");
    // A single byte can be read without error but is too short for a table's header. The table's
    // reader itself has to note that.
    PutFile(cut, "\3");
    const ReadWatch watch;
    DbfTable::DbfOpen(cut);
    EXPECT_THAT(PathsOf(watch), ::testing::ElementsAre(cut)) << "while it is being rewritten";
}

}  // namespace
}  // namespace terminal
