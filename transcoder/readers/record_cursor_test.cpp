#include "transcoder/readers/record_cursor.h"

#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/test_folder.h"
#include "transcoder/readers/text_line_reader.h"

namespace transcoder {
namespace {

class RecordCursor : public testing::Test {
protected:
    RecordCursor() {
        platform::ReplaceFile("table.txt",
                              "CODE=\nPRICE=\nELEVEN_LONG_NAME=\n\n"
                              "010107| 101.25|12|\n600000|-1.5e2 |34|\n600001|       |56|\n");
        reader.Open("table.txt");
    }
    platform::TestFolder folder;
    CTextLineReader reader;
    char text[8] = "xxxxxxx";
};

TEST_F(RecordCursor, MovesOnlyWithinTheTable) {
    EXPECT_EQ(reader.Prev(), -1);
    EXPECT_EQ(reader.GetFieldInt(0), 10107);
    EXPECT_EQ(reader.Next(), 1);
    EXPECT_EQ(reader.GoTo(3), -1);
    EXPECT_EQ(reader.GoTo(-1), -1);
    EXPECT_EQ(reader.GetFieldInt(0), 600000);
    EXPECT_EQ(reader.Last(), 1);
    EXPECT_EQ(reader.Next(), -1);
    EXPECT_EQ(reader.GetFieldInt(0), 600001);
    EXPECT_EQ(reader.Prev(), 1);
    EXPECT_EQ(reader.GetFieldInt(0), 600000);
    EXPECT_EQ(reader.First(), 1);
    EXPECT_EQ(reader.GetFieldInt(0), 10107);
}

TEST_F(RecordCursor, FindsFieldsByElevenCharactersWithCase) {
    const std::pair<const char*, int> cases[] = {{"PRICE", 1},         {"price", -2},
                                                 {"PRIC", -2},         {"ELEVEN_LONG", 2},
                                                 {"ELEVEN_LONGER", 2}, {"ELEVEN_LON", -2}};
    for (const auto& [name, index] : cases) EXPECT_EQ(reader.FindField(name), index) << name;
}

TEST_F(RecordCursor, CopiesAFieldThatFitsAsItStands) {
    EXPECT_EQ(reader.GetFieldString("PRICE", text, 6), -1);
    EXPECT_EQ(reader.GetFieldString("NONE", text, 7), -2);
    EXPECT_EQ(reader.GetFieldString(3, text, 7), -1);
    EXPECT_EQ(reader.GetFieldString(-1, text, 7), -1);
    EXPECT_STREQ(text, "xxxxxxx");
    EXPECT_EQ(reader.GetFieldString("CODE", text, 7), 6);
    EXPECT_STREQ(text, "010107");
    EXPECT_EQ(reader.GetFieldString("PRICE", text, 7), 7);
    EXPECT_STREQ(text, " 101.25");
}

TEST_F(RecordCursor, ReadsNumbersAndLeavesTheValueOnFailure) {
    int whole = 7;
    double number = 7;
    EXPECT_EQ(reader.GetFieldInt("NONE", whole), -2);
    EXPECT_EQ(reader.GetFieldInt(3, whole), -1);
    EXPECT_EQ(reader.GetFieldDouble(3, number), -1);
    EXPECT_EQ(whole + number, 14);
    EXPECT_EQ(reader.GetFieldDouble("NONE"), 0);

    EXPECT_EQ(reader.GetFieldInt("PRICE", whole), 1);
    EXPECT_EQ(whole, 101);
    reader.Next();
    EXPECT_EQ(reader.GetFieldDouble("PRICE", number), 1);
    EXPECT_EQ(number, -150);
}

TEST_F(RecordCursor, FindsTheFirstRecordThatBeginsWithAText) {
    const struct {
        const char* field;
        const char* text;
        int result;
        int code;
    } cases[] = {{"CODE", "60", 1, 600000},
                 {"CODE", "", 1, 10107},
                 {"CODE", "010107|", 0, 600001},
                 {"NONE", "", 0, 600001}};
    for (const auto& c : cases) {
        EXPECT_EQ(reader.FindRecord(c.field, c.text), c.result) << c.text;
        EXPECT_EQ(reader.GetFieldInt("CODE"), c.code) << c.text;
    }
}

TEST_F(RecordCursor, HandsOutRowsWithoutMoving) {
    EXPECT_EQ(reader.GetRow(2).Int(2), 56);
    EXPECT_EQ(reader.GetRow(3).Text(0), "");
    EXPECT_EQ(reader.GetRow(-1).Text(0), "");
    EXPECT_EQ(reader.GetFieldInt(2), 12);
}

TEST_F(RecordCursor, AFailedReloadKeepsTableAndCursor) {
    reader.Last();
    platform::ReplaceFile("table.txt", "OTHER=\n\n1|2|3|\n");
    EXPECT_EQ(reader.Reload(), -130);
    platform::DeleteFile("table.txt");
    EXPECT_EQ(reader.Reload(), platform::kNotFound);
    EXPECT_EQ(reader.GetFieldInt("CODE"), 600001);

    platform::ReplaceFile("table.txt", "CODE=\n\n5|\n6|\n");
    EXPECT_EQ(reader.Reload(), 1);
    EXPECT_EQ(reader.GetFieldCount(), 1);
    EXPECT_EQ(reader.GetRecordCount(), 2);
    EXPECT_EQ(reader.GetFieldInt("CODE"), 5);
}

TEST_F(RecordCursor, AFailedOpenAndCloseLeaveNoTable) {
    const auto expectNoTable = [this] {
        EXPECT_EQ(reader.GetRecordCount(), 0);
        EXPECT_EQ(reader.FindField("CODE"), -1);
        reader.Last();
        EXPECT_EQ(reader.Prev(), -1);
        EXPECT_EQ(reader.GetFieldString(0, text, 7), -1);
    };
    EXPECT_EQ(reader.Open("late.txt"), platform::kNotFound);
    expectNoTable();
    platform::RenameFile("table.txt", "late.txt");
    EXPECT_EQ(reader.Reload(), 1);
    reader.Close();
    EXPECT_LT(reader.Reload(), 0);
    expectNoTable();
}

}  // namespace
}  // namespace transcoder
