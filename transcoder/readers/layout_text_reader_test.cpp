#include "transcoder/readers/layout_text_reader.h"

#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/test_folder.h"

namespace transcoder {
namespace {

const std::string kLayout =
    "[FieldInfo]\r\nCount=3\r\nFieldName_0=CODE\r\nFieldSize_0=6\r\nFieldName_1=NAME\r\nFieldSize_1=8\r\n"
    "FieldName_2=PRICE\r\nFieldSize_2=10\r\n";
const std::string kTime = "2008-01-02 15:00:00";
const std::string kFirstRow = "112001|first   ,100.250000\r\n";
const std::string kSecondRow = "112002|second  ,      99.5\r\n";
const std::string kTable = kTime + "|2\r\n" + kFirstRow + kSecondRow;

class LayoutTextReader : public testing::Test {
protected:
    LayoutTextReader() { platform::ReplaceFile("layout.ini", kLayout); }
    Result Open() { return reader.Open("data.txt", "layout.ini"); }
    Result ReloadWith(const std::string& file) {
        platform::ReplaceFile("data.txt", file);
        return reader.Reload();
    }
    platform::TestFolder folder;
    CLayoutTextReader reader;
};

TEST_F(LayoutTextReader, GoodAndDamagedFiles) {
    const struct {
        const char* what;
        std::string file;
        Result result;
        int records = 0;
    } cases[] = {
        {"good", kTable, 1, 2},
        {"no records", kTime + "|0\r\n", 1},
        {"less than a line too much", kTable + kFirstRow.substr(1), 1, 2},
        {"a line too much", kTable + kFirstRow, -114},
        {"cut", kTable.substr(0, kTable.size() - 1), -114},
        {"header without its end", kTime + "|0", -114},
        {"count beyond 32 bits", kTime + "|4294967298\r\n" + kFirstRow + kSecondRow, -114},
        {"negative count", kTime + "|-1\r\n", -114},
        {"empty", "", -112},
        {"header of 19 characters", kTime + "\r\n", -112},
        {"blank in front", " " + kTable, -112},
        {"no count", kTime + "|x\r\n", -113},
        {"short line, long line", kTime + "|2\r\n" + kFirstRow.substr(1) + " " + kSecondRow, -116},
    };
    for (const auto& c : cases) {
        platform::DeleteFile("data.txt");
        EXPECT_EQ(Open(), -2);
        EXPECT_EQ(reader.Reload(), platform::kNotFound);
        EXPECT_EQ(ReloadWith(c.file), c.result) << c.what;
        EXPECT_EQ(Open(), c.result == 1 ? 1 : -2) << c.what;
        EXPECT_EQ(reader.GetRecordCount(), c.records) << c.what;
    }
}

TEST_F(LayoutTextReader, RefusesALayoutWithoutUsableFields) {
    platform::ReplaceFile("data.txt", kTable);
    for (const char* change :
         {"Count=0", "Count=2000000000", "FieldSize_1=264", "FieldSize_1=-1", "Count=1\r\nFieldSize_0=0"}) {
        platform::ReplaceFile("layout.ini", kLayout + change);
        EXPECT_EQ(Open(), -1) << change;
    }
    platform::DeleteFile("layout.ini");
    EXPECT_EQ(reader.Reload(), -1);
    platform::ReplaceFile("layout.ini", kLayout);
    EXPECT_EQ(reader.Reload(), 1);
    reader.Close();
    EXPECT_EQ(reader.Reload(), -1);
}

TEST_F(LayoutTextReader, ReadsAgainWhenTheHeaderDiffersFromTheLastGoodOne) {
    platform::ReplaceFile("data.txt", kTable);
    ASSERT_EQ(Open(), 1);
    EXPECT_EQ(reader.GetRow(0).Text(1), "first   ");
    reader.Last();
    EXPECT_EQ(ReloadWith(kTime + "|2\r\n" + kFirstRow + kFirstRow), 0);
    const std::string later = "2008-01-02 15:00:01|2\r\n";
    EXPECT_EQ(ReloadWith(later + kFirstRow + std::string(kSecondRow.size(), '\0')), -116);
    EXPECT_EQ(reader.GetFieldDouble("PRICE"), 99.5);

    EXPECT_EQ(ReloadWith(later + kFirstRow + kFirstRow), 1);
    EXPECT_EQ(reader.GetRow(1).Double(2), 100.25);
    EXPECT_EQ(ReloadWith("2008-01-02 15:00:01|1\r\n" + kSecondRow), 1);
    EXPECT_EQ(reader.GetFieldInt("CODE"), 112002);
}

}  // namespace
}  // namespace transcoder
