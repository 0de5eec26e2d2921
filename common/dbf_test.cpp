#include "common/dbf.h"

#include <gtest/gtest.h>

namespace common {
namespace {

DbfFields MakeFields(std::initializer_list<DbfFieldDescriptor> fields) {
    return ReadDbfFields(BytesOf(fields.begin(), fields.size() * sizeof(DbfFieldDescriptor)));
}

TEST(Dbf, HeaderLengthGivesTheNumberOfWholeDescriptors) {
    const struct {
        uint16_t headerLength;
        size_t fields;
    } cases[] = {{0, 0}, {31, 0}, {32, 0}, {63, 0}, {64, 1}, {65, 1}, {129, 3}, {65535, 2046}};
    for (const auto& [headerLength, fields] : cases) {
        EXPECT_EQ(DbfFieldCount({.headerLength = headerLength}), fields) << headerLength;
    }
}

TEST(Dbf, HeadIsReadBackWithComputedOffsets) {
    const DbfFields written = MakeFields({{.name = "CODE", .type = 'C', .offset = 77, .length = 6},
                                          {.name = "WIDE", .type = 'C', .length = 200},
                                          {.name = "PRICE", .type = 'N', .length = 10, .decimals = 2}});
    const std::string head = MakeDbfHead({.version = 3, .recordCount = 5, .recordLength = 217}, written);
    ASSERT_EQ(head.size(), 129u);
    EXPECT_EQ(head.back(), '\r');

    ByteReader reader(BytesOf(head));
    const auto header = reader.Read<DbfHeader>();
    EXPECT_EQ(header.headerLength, 129);
    EXPECT_EQ(header.recordCount, 5u);
    const DbfFields read = ReadDbfFields(reader.Take(96));
    ASSERT_EQ(read.size(), 3u);
    EXPECT_EQ(read[0].offset, 1u);
    EXPECT_EQ(read[1].offset, 7u);
    EXPECT_EQ(read[2].offset, 207u);
    EXPECT_EQ(read[2].decimals, 2);
}

TEST(Dbf, NamesCountWithElevenCharacters) {
    DbfFields fields = MakeFields({{.name = "Code"}, {.name = "CODE"}, {}});
    std::string_view("LONGESTNAME").copy(fields[2].name, 11);
    const struct {
        const char* name;
        int exact;
        int noCase;
    } cases[] = {{"CODE", 1, 0}, {"code", -1, 0}, {"COD", -1, -1}, {"CODE1", -1, -1}, {"LONGESTNAMES", 2, 2}};
    for (const auto& [name, exact, noCase] : cases) {
        EXPECT_EQ(FindDbfField(fields, name), exact) << name;
        EXPECT_EQ(FindDbfFieldNoCase(fields, name), noCase) << name;
    }
}

TEST(Dbf, TextIsCutOrFilledUpToItsField) {
    const DbfFieldDescriptor field{.offset = 1, .length = 5};
    const struct {
        const char* text;
        const char* record;
    } cases[] = {{"60", " 60   |"}, {"600000", " 60000|"}, {"", "      |"}, {"深圳市", " 深圳 |"}};
    for (const auto& [text, expected] : cases) {
        std::string record = " #####|";
        EXPECT_TRUE(SetDbfField(record, field, text));
        EXPECT_EQ(record, expected);
        EXPECT_EQ(GetDbfField(record, field), std::string_view(expected).substr(1, 5));
    }
}

TEST(Dbf, FieldOutsideItsRecordIsNoField) {
    const struct {
        uint32_t offset;
        uint8_t length;
        bool within;
    } cases[] = {{1, 9, true}, {1, 10, false}, {10, 0, true}, {11, 0, false}, {0xFFFFFFFF, 2, false}};
    for (const auto& [offset, length, within] : cases) {
        std::string record(10, 'x');
        const DbfFieldDescriptor field{.offset = offset, .length = length};
        EXPECT_EQ(GetDbfField(record, field).has_value(), within) << offset;
        EXPECT_EQ(SetDbfField(record, field, "text"), within) << offset;
        EXPECT_EQ(record == std::string(10, 'x'), !within || length == 0) << offset;
    }
}

}  // namespace
}  // namespace common
