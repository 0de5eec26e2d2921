/*
 * Runs the reader on small bond files built in memory and written to a test folder. The helpers
 * make a header, a bond's line and a whole good file, and the cases damage one part at a time. The
 * fixture's manual clock stands at a fixed day, which the name of the error log that TakeErrors
 * reads has to match. Results, failure texts, logged errors and the records themselves are
 * compared.
 */
#include "transcoder/readers/national_debt.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/test_folder.h"
#include "transcoder/base/log.h"
#include "transcoder/readers/table_writer.h"

namespace transcoder {
namespace {

std::string DebtHead(int count, const char* status = "E111    ") {
    return common::Format("HEADER|BTH1.00 |100|%d|1|XSHG01|20240305-09:30:00.000|0|%s\r\n", count, status);
}

// Each field from S4 to S29 holds its own number.
std::string DebtLine(const std::string& start, const char* end = "\r\n") {
    std::string line = start;
    for (int i = 4; i < 30; ++i) line += "|" + std::to_string(i);
    // The start has to bring S0 to S3; the two texts here are S30 and S31, which makes 32 fields.
    return line + "|T111|09:30:00.000" + end;
}

const std::string kFirstBond = DebtLine("MD101|751001|国债2401|5000000000");
// The bar behind the last field shows that S31 ends there as well as at a line end.
const std::string kSecondBond = DebtLine("MD101|751002|AB|7", "|\r\n");
const std::string kBonds = WithPreIssueTrailer(DebtHead(2) + kFirstBond + kSecondBond);

// Changes one digit by one, so the length stays and the check sum is off by one. The file must
// contain 751002, or replace throws.
std::string Spoiled(std::string file) { return file.replace(file.find("751002"), 6, "751003"); }

class NationalDebt : public testing::Test {
protected:
    // Runs after the members are built, so the folder and the clock are already in place.
    NationalDebt() { CreateLogDirectory(); }
    Result OpenWith(const std::string& file) {
        platform::ReplaceFile("bonds.txt", file);
        return reader.Open("bonds.txt");
    }
    std::string Text(std::string_view name) const {
        // Room for the widest field, 19 bytes, and the zero byte. A read that fails leaves the
        // buffer alone, so the result is then empty.
        char text[20] = "";
        reader.GetFieldString(name, text, sizeof(text) - 1);
        return text;
    }
    // Since the last call, each without time and source.
    static std::string TakeErrors() {
        std::string log;
        platform::ReadFile("log/e240305.log", log);
        // Deleted after reading, so that one case's errors don't show up in the next.
        platform::DeleteFile("log/e240305.log");
        constexpr std::string_view kSource = "[国债预发行]";
        std::string errors;
        for (const std::string_view line : common::SplitLines(log))
            errors += line.substr(line.find(kSource) + kSource.size());
        return errors;
    }

    platform::TestFolder folder;
    platform::ManualClock clock{{2024, 3, 5, 9, 30, 0}};
    CNationalDebt reader;
};

TEST_F(NationalDebt, GoodAndDamagedFiles) {
    // The header announces two bonds, and the second is always good: if the given line is refused,
    // 751002 moves up to the first record.
    const auto withFirst = [](const std::string& line) {
        return WithPreIssueTrailer(DebtHead(2) + line + kSecondBond);
    };
    const struct {
        const char* what;
        std::string file;
        std::string failure;
        // S1 of each record in order; 0 stands for the blank record that a refused line leaves.
        std::vector<int> codes = {};
        bool hasRefusedLines = false;
    } cases[] = {
        {"good", kBonds, "", {751001, 751002}},
        {"no records", WithPreIssueTrailer(DebtHead(0)), ""},
        {"bar as a second byte", withFirst(DebtLine("MD101|751001|\x96|AB    |1")), "", {751001, 751002}},
        {"half a character", withFirst(DebtLine("MD101|751001|ABCDEFG\xB9|1")), "", {751001, 751002}},
        {"long field", withFirst(DebtLine("MD101|751001|AB|" + std::string(20, '1'))), "", {751002, 0}, true},
        {"a field less", withFirst(DebtLine("MD101|751001|AB")), "", {751002, 0}, true},
        {"another kind", withFirst(DebtLine("MD102|751001|AB|1")), "", {751002, 0}, true},
        {"wrong sum", Spoiled(kBonds), "校验错误"},
        {"wrong sum in a test", Spoiled(WithPreIssueTrailer(DebtHead(1, "T") + kSecondBond)), "", {751003}},
        {"empty", "", "文件头数据不完整"},
        {"cut header", kBonds.substr(0, 50), "文件头数据不完整"},
        {"wrong tag", "X" + kBonds, "起始标识符错误"},
        {"huge count", WithPreIssueTrailer(DebtHead(2'000'000'000)), "文件头数据不完整"},
        {"negative count", WithPreIssueTrailer(DebtHead(-1)), "文件头数据不完整"},
        {"a line less", WithPreIssueTrailer(DebtHead(2) + kFirstBond), "文件尾部数据不完整"},
        {"a line more", WithPreIssueTrailer(DebtHead(1) + kFirstBond + kSecondBond), "结束标识符错误"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const bool isLoaded = c.failure.empty();
        // Drops the table of the case before and lets refused lines be logged anew; otherwise two
        // damaged files in a row would give one message.
        reader.Close();
        EXPECT_EQ(OpenWith(c.file), isLoaded ? 1 : 0);
        // The file is unchanged, so a good one may give kNothingNew instead of 1; a bad one must
        // fail again.
        EXPECT_EQ(reader.Reload() > 0, isLoaded);
        EXPECT_EQ(reader.GetFailure(), c.failure);
        // Asked once after both loads: a refused line may be told only by the first of them.
        EXPECT_EQ(TakeErrors(), c.hasRefusedLines ? "数据不完整！" : "");
        EXPECT_EQ(reader.GetFileDate(), isLoaded ? 20240305 : 0);
        EXPECT_EQ(reader.HasRecords(), !c.codes.empty());
        // Holds for the refused files too, as a failed Open puts the fields back.
        EXPECT_EQ(reader.GetFieldCount(), 32);
        std::vector<int> codes;
        // GoTo refuses the first index behind the table, so the number of codes is also the number
        // of records.
        for (int i = 0; reader.GoTo(i) == 1; ++i) {
            codes.push_back(reader.GetFieldInt("S1"));
            // S29 is the last number in the line, so a field shifted by a wrongly found bar would
            // show here.
            EXPECT_EQ(reader.GetFieldInt("S29"), codes.back() ? 29 : 0);
        }
        EXPECT_EQ(codes, c.codes);
    }
    platform::DeleteFile("bonds.txt");
    EXPECT_EQ(reader.Open("bonds.txt"), 0);
    EXPECT_EQ(reader.GetFailure(), MErrorCode::GetErrorText(platform::kNotFound));
}

TEST_F(NationalDebt, GivesItsFieldsOnceTheCursorIsSet) {
    EXPECT_EQ(reader.FindField("S31"), 31);
    EXPECT_EQ(reader.FindField("S32"), -1);
    ASSERT_EQ(OpenWith(kBonds), 1);
    // The load has put the cursor behind the second bond, where there is no record.
    EXPECT_EQ(Text("S1"), "");

    reader.First();
    EXPECT_EQ(Text("S2"), "国债2401");
    // Greater than 32 bits can hold; it comes through because the record keeps the text.
    EXPECT_EQ(reader.GetFieldDouble("S3"), 5e9);
    EXPECT_EQ(Text("S31"), "09:30:00.000");
    reader.Next();
    // Two characters in a field of eight: the blanks belong to the text.
    EXPECT_EQ(Text("S2"), "AB      ");
    EXPECT_EQ(Text("S31"), "09:30:00.000");
}

TEST_F(NationalDebt, AFailedReloadKeepsTheRecordsAndResetKeepsThePath) {
    ASSERT_EQ(OpenWith(kBonds), 1);
    reader.First();
    const std::string next = MakePreIssueFile(20240306, {{{"S1", "751002"}, {"S4", "2.125"}}});
    // Another day and another bond, but with a wrong sum: had any of it been taken over, the date
    // or the code below would differ.
    platform::ReplaceFile("bonds.txt", Spoiled(next));
    EXPECT_EQ(reader.Reload(), 0);
    EXPECT_EQ(reader.GetFileDate(), 20240305);
    EXPECT_EQ(Text("S1"), "751001");
    platform::ReplaceFile("bonds.txt", kBonds);
    // The bytes equal those of the table still held, in spite of the failed load in between, and
    // the failure's text is gone.
    EXPECT_EQ(reader.Reload(), kNothingNew);
    EXPECT_EQ(reader.GetFailure(), "");

    reader.Reset();
    EXPECT_FALSE(reader.HasRecords());
    platform::ReplaceFile("bonds.txt", next);
    // Works without a new Open only because Reset has kept the path.
    EXPECT_EQ(reader.Reload(), 1);
    EXPECT_EQ(reader.GetFileDate(), 20240306);
    reader.First();
    EXPECT_EQ(reader.GetFieldDouble("S4"), 2.125);
}

}  // namespace
}  // namespace transcoder
