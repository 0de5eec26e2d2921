#include "terminal/core/base/dbf_table.h"

#include <gtest/gtest.h>

#include "terminal/core/base/test_dbf.h"
#include "terminal/core/base/test_root.h"

namespace terminal {
namespace {

constexpr size_t kHeadLength = 33 + 3 * 32;

class DbfTableTest : public ::testing::Test {
protected:
    std::optional<DbfTable> Open(const std::string& bytes) {
        PutFile("TABLE.DBF", bytes);
        return DbfTable::DbfOpen("TABLE.DBF");
    }

    std::string With(size_t position, char byte) const {
        return std::string(content).replace(position, 1, 1, byte);
    }

    const TestRoot root;
    const std::string content =
        MakeDbf({"CODE", "NAME", "PRICE"}, {{"600000", "样本", "10.5"}, {"1", "b", "7"}});
};

TEST_F(DbfTableTest, GivesFieldsWithTheirBlanksAndNothingBeyondThem) {
    const auto table = Open(With(kHeadLength, common::kDbfDeleted));
    ASSERT_TRUE(table);
    EXPECT_EQ(table->RowCount(), 2);
    EXPECT_EQ(table->DbfFieldNumber("price"), 3);
    EXPECT_EQ(table->DbfFieldNumber("PRIC"), 0);
    EXPECT_EQ(table->DbfGetField(1, 0), "*");
    EXPECT_EQ(table->DbfGetField(1, 2), "样本 ");
    EXPECT_EQ(table->DbfGetField(2, 3), "7    ");
    for (const auto& [row, field] : {std::pair{0, 1}, {3, 1}, {1, 4}, {1, -1}})
        EXPECT_EQ(table->DbfGetField(row, field), "") << row << ' ' << field;
}

TEST_F(DbfTableTest, OpensOnlyWhatAgreesWithItsHeader) {
    EXPECT_FALSE(DbfTable::DbfOpen("MISSING.DBF"));
    EXPECT_TRUE(Open(content + common::kDbfFileEnd));

    const auto headAlone = [](common::DbfHeader header) { return std::string(common::RecordText(header)); };
    const std::pair<const char*, std::string> damaged[] = {
        {"two bytes more", content + "\x1A\x1A"},
        {"cut", content.substr(0, content.size() - 1)},
        {"empty", ""},
        {"a field beyond the row", With(32 + offsetof(common::DbfFieldDescriptor, length), 8)},
        {"a head without room for its end", headAlone({.headerLength = 32, .recordLength = 1})},
        {"rows of no length", common::MakeDbfHead({.recordCount = 1'000'000}, {})},
        {"a size that overflows", common::MakeDbfHead({.recordCount = 1 << 30, .recordLength = 4}, {})},
    };
    for (const auto& [what, bytes] : damaged) EXPECT_FALSE(Open(bytes)) << what;
}

}  // namespace
}  // namespace terminal
