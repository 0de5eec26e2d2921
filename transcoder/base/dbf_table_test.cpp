/*
 * Checks the in-memory DBF table against exact file bytes: opening, field access, cursor moves,
 * searching, creating and saving. Expected files are spelled out as a head from HeadOf followed by
 * fixed-width records, so a change in padding, trimming or the end mark shows up as a byte
 * difference. Tests that read first put a file in place with WriteTable and open it through
 * table_, then look at the current record with Code. Tests that write compare FileContent after
 * Create, Save or Close, since changes stay in memory until then.
 */
#include "transcoder/base/dbf_table.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/test_folder.h"

namespace transcoder {
namespace {

using common::DbfFieldDescriptor;

// Order and widths fix where a field lies in a record: CODE starts at 1, after the deletion flag,
// NAME at 7 and PRICE at 11. Field indexes in the tests count this array from 0, so 2 is PRICE.
constexpr DbfFieldDescriptor kFields[] = {
    {.name = "CODE", .type = 'C', .length = 6},
    {.name = "NAME", .type = 'C', .length = 4},
    {.name = "PRICE", .type = 'N', .length = 9, .decimals = 3},
};
constexpr const char* kName = "table.dbf";
// One flag byte and the widths in kFields: 1 + 6 + 4 + 9 = 20.
constexpr uint16_t kRecordLength = 20;
// Where the header holds its own length and that of a record.
constexpr size_t kHeaderLengthAt = 8;
constexpr size_t kRecordLengthAt = 10;

// The date and the length of the header are those of a table of kFields made on 2024-06-07.
std::string HeadOf(uint32_t recordCount, uint16_t recordLength = kRecordLength) {
    // The year counts from 1900, so 124 is 2024.
    return common::MakeDbfHead({.version = 3,
                                .year = 124,
                                .month = 6,
                                .day = 7,
                                .recordCount = recordCount,
                                .recordLength = recordLength},
                               common::ReadDbfFields(common::BytesOf(kFields, sizeof(kFields))));
}

// Each line is one record of 20 bytes and starts with ' ' or, when deleted, '*'. The second price
// has blanks on both sides and the third is empty; the tests of trimming and of Locate depend on
// that.
const std::string kThreeRecords =
    " 600000AAAA    10.50"
    "*600001BBBB   -7    "
    " 600002CCCC         ";

class DbfTable : public testing::Test {
protected:
    std::string FileContent() const {
        std::string content;
        platform::ReadFile(kName, content);
        return content;
    }
    void WriteTable(std::string_view content) {
        // A failed ASSERT_EQ leaves just this function, so the calling test still goes on.
        ASSERT_EQ(platform::ReplaceFile(kName, content), common::kSuccess);
    }
    // Tells a failed read, "none", from a blank field, which gives an empty text.
    std::string Code() const {
        char code[16];
        return Failed(table_.GetFieldData("CODE", code, sizeof code)) ? "none" : code;
    }

    // Declared before table_, so it is destroyed after it.
    const platform::TestFolder folder_;
    MMemoryDbfFile table_;
};

TEST_F(DbfTable, OpenTellsWhatIsWrongWithTheFile) {
    const std::string good = HeadOf(3) + kThreeRecords;
    // Sets a two-byte number in the head, low byte first; the high byte becomes 0, so 40 is stored
    // as 40, 0.
    const auto with = [&](size_t offset, char value) {
        std::string changed = good;
        changed[offset] = value;
        changed[offset + 1] = 0;
        return changed;
    };
    // The head takes 32 bytes and the three fields 32 each, 128 in all, before an end byte. A file
    // cut to 128 bytes therefore still yields its fields and can be filled anew, while one of 127
    // can't. Likewise a header length of 40 leaves no room for a field, which would need 64.
    const struct {
        const char* what;
        std::string content;
        Result result;
        int records;
        Result append;  // whether the table can be filled anew
    } cases[] = {
        {"good", good, 1, 3, 1},
        {"with end mark", good + '\x1A', 1, 3, 1},
        {"no records", HeadOf(0) + '\x1A', 1, 0, 1},
        {"a record too many", good + std::string(20, ' '), kDbfBadRecordCount, 0, 1},
        {"cut in a record", good.substr(0, good.size() - 1), kDbfBadRecordCount, 0, 1},
        {"cut before the records", good.substr(0, 128), kDbfBadRecordCount, 0, 1},
        {"cut in the fields", good.substr(0, 127), kDbfBadHeader, 0, kDbfNotLoaded},
        {"cut in the header", good.substr(0, 31), kDbfBadHeader, 0, kDbfNotLoaded},
        {"empty", "", kDbfBadHeader, 0, kDbfNotLoaded},
        {"header length without a field", with(kHeaderLengthAt, 40), kDbfBadHeader, 0, kDbfNotLoaded},
        {"header length below the header", with(kHeaderLengthAt, 31), kDbfBadHeader, 0, kDbfNotLoaded},
        {"record length 0", with(kRecordLengthAt, 0), kDbfBadHeader, 0, kDbfNotLoaded},
    };
    for (const auto& [what, content, result, records, append] : cases) {
        SCOPED_TRACE(what);
        WriteTable(content);
        EXPECT_EQ(table_.Open(kName), result);
        EXPECT_EQ(table_.GetRecordCount(), records);
        EXPECT_EQ(table_.AppendRecord(), append);
        // Drops the appended record, so that no unsaved record is left over for the next case,
        // whose file is written before Open.
        table_.DeleteAllRecords();
    }
    EXPECT_EQ(table_.Open("other.dbf"), platform::kNotFound);
}

TEST_F(DbfTable, FieldsAreReadByNameAndIndex) {
    WriteTable(HeadOf(3) + kThreeRecords);
    ASSERT_EQ(table_.Open(kName), 1);
    // Filled with '#' so that bytes the read leaves alone would show.
    char buffer[10] = "#########";
    EXPECT_EQ(table_.GetFieldData("price", buffer, 8), kDbfBufferTooSmall);
    // The answer is the width of the field, 9, which needs a tenth byte for the terminating zero.
    // The name matches in either case of letters.
    EXPECT_EQ(table_.GetFieldData("price", buffer, sizeof buffer), 9);
    EXPECT_STREQ(buffer, "    10.50");
    EXPECT_EQ(table_.GetFieldDouble(2), 10.5);
    EXPECT_EQ(table_.GetFieldInt("PRICE"), 10);
    EXPECT_FALSE(table_.IsDeleted());

    ASSERT_EQ(table_.Next(), 1);
    EXPECT_TRUE(table_.IsDeleted());
    EXPECT_EQ(table_.GetFieldData(2, buffer, sizeof buffer), 9);
    // Trailing blanks become zeros but leading ones stay, and the rest of the field is overwritten
    // up to its full width.
    EXPECT_EQ(std::string_view(buffer, 10), std::string_view("   -7\0\0\0\0\0", 10));
    EXPECT_EQ(table_.GetFieldInt(0), 600001);

    // A failed read must leave the caller's value alone, which the last line checks after four
    // failures.
    int value = 5;
    EXPECT_EQ(table_.GetFieldInt("VOLUME", value), kDbfNoField);
    EXPECT_EQ(table_.GetFieldInt(3, value), kDbfNoField);
    EXPECT_EQ(table_.GetFieldInt(-1, value), kDbfNoField);
    table_.DeleteAllRecords();
    EXPECT_EQ(table_.GetFieldInt(0, value), kDbfNotLoaded);
    EXPECT_EQ(value, 5);
}

// With records of 12 bytes, CODE and NAME end at 11 and fit, but PRICE would run from 11 to 20. It
// is treated as absent, while the other fields stay readable.
TEST_F(DbfTable, FieldOutsideTheRecordIsNoField) {
    WriteTable(HeadOf(2, 12) + " 600000AAAA1 600001BBBB2");
    ASSERT_EQ(table_.Open(kName), 1);
    char buffer[16];
    EXPECT_EQ(table_.GetFieldData("PRICE", buffer, sizeof buffer), kDbfNoField);
    EXPECT_EQ(table_.SetFieldInt("PRICE", 1), kDbfNoField);
    EXPECT_EQ(table_.Locate("PRICE", "1"), kDbfNoField);
    EXPECT_EQ(table_.GetFieldData("NAME", buffer, sizeof buffer), 4);
    EXPECT_STREQ(buffer, "AAAA");
}

TEST_F(DbfTable, CursorStaysWithinTheTable) {
    EXPECT_EQ(table_.First(), kDbfNotLoaded);
    EXPECT_EQ(table_.Last(), kDbfNotLoaded);
    EXPECT_EQ(table_.Next(), kDbfNotLoaded);
    EXPECT_EQ(table_.Prev(), kDbfNotLoaded);
    EXPECT_EQ(table_.Go(5), 1);
    EXPECT_EQ(table_.MarkDeleted(), kDbfNotLoaded);
    EXPECT_TRUE(table_.IsDeleted());

    WriteTable(HeadOf(3) + kThreeRecords);
    ASSERT_EQ(table_.Open(kName), 1);
    EXPECT_EQ(table_.Prev(), 0);
    // Positions count from 0, so 2 is the third record. Steps beyond either end answer 0 and keep
    // a record current.
    EXPECT_EQ(table_.Go(2), 1);
    EXPECT_EQ(Code(), "600002");
    EXPECT_EQ(table_.Go(5), 0);
    EXPECT_EQ(Code(), "600002");
    EXPECT_EQ(table_.Prev(), 1);
    EXPECT_EQ(Code(), "600001");
    EXPECT_EQ(table_.Last(), 1);
    EXPECT_EQ(table_.Next(), 0);
    EXPECT_EQ(Code(), "600002");
}

TEST_F(DbfTable, RecordHandleOutlivesInsertionsButNotItsRecord) {
    WriteTable(HeadOf(3) + kThreeRecords);
    ASSERT_EQ(table_.Open(kName), 1);
    const MMemoryDbfFile::RecordHandle first = table_.GetCurrentRecord();
    // The new record goes in front of the current one and becomes current: nothing precedes it,
    // and its code is blank.
    EXPECT_EQ(table_.InsertRecord(), 1);
    EXPECT_EQ(table_.Prev(), 0);
    EXPECT_EQ(Code(), "");
    EXPECT_EQ(table_.SetCurrentRecord(first), 1);
    EXPECT_EQ(Code(), "600000");

    table_.DeleteAllRecords();
    // The handle's record is gone, so what counts is that no record can be read through it.
    table_.SetCurrentRecord(first);
    EXPECT_EQ(Code(), "none");
}

TEST_F(DbfTable, LocateGoesOnceAround) {
    WriteTable(HeadOf(3) + kThreeRecords);
    ASSERT_EQ(table_.Open(kName), 1);
    // Starting from the last record, the match in the second can be found only by going on from
    // the top. That record is marked deleted, and Locate still finds it.
    table_.Last();
    EXPECT_EQ(table_.Locate("CODE", "600001"), 1);
    EXPECT_EQ(Code(), "600001");
    // The whole field is compared, so a prefix is no match, and the cursor stays where it was.
    EXPECT_EQ(table_.Locate("CODE", "60000"), kDbfNoMatch);
    EXPECT_EQ(Code(), "600001");
    // A value longer than the field is cut to its width: four characters, "AAAA".
    EXPECT_EQ(table_.Locate(1, "AAAA and more"), 1);
    EXPECT_EQ(Code(), "600000");
    EXPECT_EQ(table_.Locate("PRICE", ""), 1);
    EXPECT_EQ(Code(), "600002");
}

TEST_F(DbfTable, CreatedTableIsSavedAsItWasFilled) {
    // Fixes the date that Create writes into the head, to match HeadOf.
    const platform::ManualClock clock({.year = 2024, .month = 6, .day = 7});
    ASSERT_EQ(table_.Create(kName, kRecordLength, kFields), 1);
    EXPECT_EQ(FileContent(), HeadOf(0) + '\x1A');
    EXPECT_EQ(MMemoryDbfFile().Open(kName), 1);
    EXPECT_EQ(MMemoryDbfFile().Create(kName, kRecordLength, kFields), platform::kExists);

    table_.AppendRecord();
    table_.SetFieldString("CODE", "600000SH");
    table_.SetFieldString("NAME", "浦发银行");
    table_.SetFieldFloat("PRICE", 10.5f);
    table_.AppendRecord();
    table_.SetFieldInt("PRICE", -12);
    table_.MarkDeleted();
    EXPECT_EQ(table_.Save(), 1);
    // Values are cut to the field: "600000SH" to six bytes and the name to the four that two
    // characters fill. The float fills all nine bytes of PRICE as 10.500000, and -12 is set to the
    // left with blanks behind it.
    EXPECT_EQ(FileContent(), HeadOf(2) + " 600000浦发10.500000*          -12      \x1A");
}

TEST_F(DbfTable, EmptiedTableIsWrittenOnlyOnceFilledAgain) {
    // The head promises four records but three follow, so Open reports a bad count.
    const std::string before = HeadOf(4) + kThreeRecords;
    WriteTable(before);
    ASSERT_EQ(table_.Open(kName), kDbfBadRecordCount);
    table_.DeleteAllRecords();
    // Saving an empty table succeeds without touching the file, so the records that couldn't be
    // loaded are still there.
    EXPECT_EQ(table_.Save(), 1);
    EXPECT_EQ(FileContent(), before);

    table_.AppendRecord();
    table_.SetFieldString("CODE", "000001");
    EXPECT_EQ(table_.Close(), 1);
    EXPECT_EQ(FileContent(), HeadOf(1) + " 000001             \x1A");
}

TEST_F(DbfTable, ChangesOutliveAFailedSave) {
    WriteTable(HeadOf(3) + kThreeRecords);
    ASSERT_EQ(table_.Open(kName), 1);
    table_.SetFieldString("CODE", "000001");
    std::filesystem::remove(kName);
    // A folder of the same name makes replacing the file fail.
    std::filesystem::create_directory(kName);
    EXPECT_TRUE(Failed(table_.Save()));
    // Must fail too and keep the three records with their change, which the later Save writes.
    EXPECT_TRUE(Failed(table_.Open("other.dbf")));
    EXPECT_EQ(table_.GetRecordCount(), 3);

    std::filesystem::remove(kName);
    EXPECT_EQ(table_.Save(), 1);
    // The first record starts at 129, after 32 + 3 * 32 + 1 bytes of head.
    EXPECT_EQ(FileContent().substr(129, 7), " 000001");
}

TEST_F(DbfTable, FailedCreateLeavesNoTable) {
    EXPECT_EQ(table_.Create("missing/table.dbf", kRecordLength, kFields), platform::kNotFound);
    EXPECT_EQ(table_.AppendRecord(), kDbfNotLoaded);
    EXPECT_EQ(table_.Create(kName, 0, kFields), kDbfBufferTooSmall);
    // An empty field list is refused like a record length of 0, before a file is made.
    EXPECT_EQ(table_.Create(kName, kRecordLength, {}), kDbfBufferTooSmall);
    EXPECT_FALSE(platform::Exists(kName));
}

}  // namespace
}  // namespace transcoder
