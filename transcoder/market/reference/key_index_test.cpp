/*
 * Feeds texts for chosen dates to UpdateKeyIndexTable and reads back the table and its dated
 * copies. The short texts name the weekday their figures belong to, the trading day before the
 * date of the opening. Their bar is needed, since a line without one is no row.
 */
#include "transcoder/market/reference/key_index.h"

#include <gmock/gmock.h>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

const std::string kKeyIndexFolder = "sysdata\\history\\Shase\\";
const std::string kTable = kKeyIndexFolder + "keyindex.dbf";

struct KeyIndex : testing::Test, TestMarket, TestLogs {
    KeyIndex() : TestMarket(kShanghai, {}) { platform::CreateFolders(kKeyIndexFolder); }
    // The clock has to be set first, as the update takes its date, and from it the copy's name,
    // from there.
    bool Open(int date, std::string_view text) {
        context.clock.StartDay(date, *context.categories, context.HGDELAYDATE);
        return UpdateKeyIndexTable(context, text);
    }
    static std::vector<std::string> Copies() {
        std::vector<platform::FolderEntry> entries;
        platform::ListFolder(kKeyIndexFolder + "keyindex_*", entries);
        std::vector<std::string> dates;
        // "keyindex_" has 9 characters; the 8 after it are the date.
        for (const platform::FolderEntry& entry : entries) dates.push_back(entry.name.substr(9, 8));
        return dates;
    }
};

TEST_F(KeyIndex, EachLineIsARow) {
    // The second line's name is one character of two bytes, the second of which equals a bar and
    // must not split the field. The fourth line has bars too many but all 11 figures; the last
    // lacks most of them.
    ASSERT_TRUE(Open(20240305,
                     "000001|上证指数|  0950|3039.31|12.5|4321.09|a|b|c|d|1\r\n"
                     "000002|\xB0\x7C||3186.02|e|f|g|h|i|j|2\n"
                     "\r\n"
                     "|000003|Ｂ股指数||44|1234567890.12345|k|l|m|n|o|p|3|\n"
                     "000004|短"));
    EXPECT_THAT(ReadRows(kTable),
                ElementsAre("000001|上证指数|950|3039.31|12.5|4321.09|a|b|c|d|1",
                            "000002|\xB0\x7C|0|3186.02|e|f|g|h|i|j|2",
                            "000003|Ｂ股指数|44|1234567890.1|k|l|m|n|o|p|3", "000004|短|0||||||||"));
    // A DBF head of 32 bytes, 32 for each of 11 fields, a terminator, four records of 101 and the
    // end mark.
    EXPECT_EQ(ReadWhole(kTable).size(), 32u + 11 * 32 + 1 + 4 * 101 + 1);
    EXPECT_THAT(Copies(), ElementsAre());
}

TEST_F(KeyIndex, EarlierTablesAreKeptForSoManyDays) {
    // 8 March 2024, a Friday, is made a holiday, so the trading day before Monday the 11th is
    // Thursday the 7th.
    PutFile("system\\cfg\\holiday.ini", "[2024]\r\n03=8\r\n");
    PutFile(kKeyIndexFolder + "keyindex_2024note.dbf", "");
    host.state.BACKUPDAYS = -1;
    ASSERT_TRUE(Open(20240305, "Mon|"));
    ASSERT_TRUE(Open(20240306, "Tue|"));
    ASSERT_TRUE(Open(20240307, "Wed|"));
    EXPECT_THAT(Copies(), ElementsAre("20240305", "20240306", "2024note"));

    host.state.BACKUPDAYS = 2;
    // The second call acts as a restart: the table has Thursday's figures by then, and they must
    // not replace Wednesday's in the copy.
    for (int start = 0; start < 2; ++start) ASSERT_TRUE(Open(20240311, "Thu|"));
    EXPECT_THAT(Copies(), ElementsAre("20240306", "20240307", "2024note"));
    EXPECT_THAT(ReadRows(kTable), ElementsAre(StartsWith("Thu")));
    EXPECT_THAT(ReadRows(kKeyIndexFolder + "keyindex_20240307.dbf"), ElementsAre(StartsWith("Wed")));
}

TEST_F(KeyIndex, AFailureLeavesTheTable) {
    ASSERT_TRUE(Open(20240305, "Mon|"));
    EXPECT_FALSE(Open(20240306, "\r\n"));
    EXPECT_THAT(Errors(), HasSubstr("原始文件[..\\zsbx240305.txt]没有数据"));
    EXPECT_THAT(Copies(), ElementsAre());
    {
        // A table of one row takes 386 + 101 = 487 bytes and one of two rows 588. So the copy of
        // the old table still fits, and the new table does not.
        const FileSizeLimit limit(500);
        EXPECT_FALSE(Open(20240306, "Tue|\nTue|\n"));
    }
    EXPECT_THAT(ReadRows(kTable), ElementsAre(StartsWith("Mon")));

    PutFile(kTable, "no table");
    EXPECT_FALSE(Open(20240306, "Tue|"));
    EXPECT_EQ(ReadWhole(kTable), "no table");
}

}  // namespace
}  // namespace transcoder
