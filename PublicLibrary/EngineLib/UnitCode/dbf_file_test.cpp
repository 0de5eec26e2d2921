#include "PublicLibrary/EngineLib/UnitCode/dbf_file.h"

#include <gtest/gtest.h>

#include "platform/test_files.h"
#include "platform/test_folder.h"

namespace engine {
namespace {

constexpr char kTableFile[] = "table.dbf";

// A code of six characters and a price, and records of that length.
std::string TwoFieldTable(std::initializer_list<const char*> records, uint8_t priceLength = 5,
                          const char* priceName = "PRICE") {
    common::DbfFields fields = {{.name = "CODE", .type = 'C', .length = 6},
                                {.type = 'N', .length = priceLength, .decimals = 2}};
    common::SetText(fields[1].name, priceName);
    std::string table = common::MakeDbfHead({.version = 3,
                                             .recordCount = static_cast<uint32_t>(records.size()),
                                             .recordLength = static_cast<uint16_t>(7 + priceLength)},
                                            fields);
    for (const char* record : records) table += record;
    return table;
}

class ReadTable : public testing::Test {
protected:
    Result OpenWith(const std::string& content) {
        platform::PutFile(kTableFile, content);
        return table_.Open(kTableFile);
    }
    Result ReloadWith(const std::string& content) {
        platform::PutFile(kTableFile, content);
        return table_.Reload();
    }
    std::string Code() const {
        char code[7];
        return table_.GetFieldText("CODE", code, sizeof(code)) == 6 ? code : "none";
    }

    const platform::TestFolder folder_;
    MRDbFile table_;
};

TEST_F(ReadTable, TellsWhatIsWrongWithAFile) {
    const std::string good = TwoFieldTable({" 00000112.50", "*000002     "});
    const auto with = [&](size_t offset, char value) {
        std::string changed = good;
        changed[offset] = value;
        return changed;
    };
    for (const auto& [content, result, records] : {std::tuple{good, kSuccess, 2},
                                                   {good + '\x1A', kSuccess, 2},
                                                   {TwoFieldTable({}), kSuccess, 0},
                                                   {good.substr(0, 31), kDbfBadHeader, 0},
                                                   {with(8, 40), kDbfBadHeader, 0},
                                                   {with(10, 0), kDbfBadHeader, 0},
                                                   {good.substr(0, 95), kDbfFieldsCut, 0},
                                                   {with(7, '\x7F'), kDbfRecordsCut, 0},
                                                   {good.substr(0, good.size() - 1), kDbfRecordsCut, 0}}) {
        EXPECT_EQ(OpenWith(content), result) << content.size();
        EXPECT_EQ(table_.GetRecordCount(), records) << content.size();
    }
    EXPECT_EQ(table_.Open("other.dbf"), platform::kNotFound);
}

TEST_F(ReadTable, ServesTheFieldsOfTheCurrentRecord) {
    char text[6] = "####";
    EXPECT_EQ(table_.GetFieldText("PRICE", text, sizeof(text)), MRDbFile::kNoRecord);
    EXPECT_EQ(table_.GetFieldText(1, text, sizeof(text)), kNotInitialised);
    ASSERT_EQ(OpenWith(TwoFieldTable({" 00000112.50", "*000002  -7x", " 000003     "})), kSuccess);
    EXPECT_EQ(table_.GetFieldText("price", text, sizeof(text)), kDbfNoField);
    EXPECT_EQ(table_.GetFieldText("PRICE", text, 5), kBadArgument);
    EXPECT_EQ(table_.GetFieldText(2, text, sizeof(text)), kBadArgument);
    EXPECT_STREQ(text, "####");
    EXPECT_EQ(table_.GetFieldText(1, text, sizeof(text)), 5);
    EXPECT_STREQ(text, "12.50");

    double price = 0;
    uint32_t whole = 0;
    for (const auto& [expected, expectedWhole] : {std::pair(12.5, 12u), {-7, 0u - 7}, {0, 0}}) {
        EXPECT_EQ(table_.GetFieldDouble("PRICE", price), kSuccess);
        EXPECT_EQ(table_.GetFieldUInt(1, whole), kSuccess);
        EXPECT_EQ(price, expected);
        EXPECT_EQ(whole, expectedWhole);
        table_.Next();
    }
}

TEST_F(ReadTable, MovesWithinItsRecords) {
    ASSERT_EQ(OpenWith(TwoFieldTable({" 00000112.50", " 00000212.50"})), kSuccess);
    EXPECT_EQ(table_.Prev(), kDbfAtFirst);
    EXPECT_EQ(table_.Next(), kSuccess);
    EXPECT_EQ(table_.Next(), kDbfAtLast);
    EXPECT_EQ(Code(), "000002");
    EXPECT_EQ(table_.Prev(), kSuccess);
    EXPECT_EQ(Code(), "000001");
    table_.Last();
    EXPECT_EQ(Code(), "000002");
    for (const int outside : {-1, 2}) EXPECT_EQ(table_.GoTo(outside), kBadArgument);
    EXPECT_EQ(table_.GoTo(0), kSuccess);
    EXPECT_EQ(Code(), "000001");

    ASSERT_EQ(OpenWith(TwoFieldTable({})), kSuccess);
    table_.Last();
    EXPECT_EQ(Code(), "none");
}

TEST_F(ReadTable, FieldBehindTheRecordIsNotRead) {
    std::string content = TwoFieldTable({" 00000112.50", " 00000212.50"});
    content[10] = 11;
    ASSERT_EQ(OpenWith(content), kSuccess);
    char text[6];
    EXPECT_EQ(table_.GetFieldText("PRICE", text, sizeof(text)), kBadArgument);
    EXPECT_EQ(Code(), "000001");
}

TEST_F(ReadTable, ReloadsWhileItsFieldsStay) {
    ASSERT_EQ(OpenWith(TwoFieldTable({" 00000112.50", " 00000212.50"})), kSuccess);
    for (const std::string& changed : {TwoFieldTable({" 00000312.500", " 00000412.500"}, 6),
                                       TwoFieldTable({" 00000312.50", " 00000412.50"}, 5, "OTHER")}) {
        EXPECT_EQ(ReloadWith(changed), kDbfFieldsChanged);
        EXPECT_EQ(Code(), "000001");
    }
    EXPECT_EQ(ReloadWith(TwoFieldTable({" 00000512.50", " 00000612.50", " 00000712.50"})), kSuccess);
    EXPECT_EQ(table_.GetRecordCount(), 2);
    EXPECT_EQ(Code(), "000005");
    // So a file looks while it is written.
    EXPECT_EQ(ReloadWith(TwoFieldTable({})), kSuccess);
    EXPECT_EQ(ReloadWith(TwoFieldTable({" 00000512.50", " 00000612.50"})), kSuccess);
    EXPECT_EQ(table_.GetRecordCount(), 2);

    EXPECT_EQ(OpenWith(TwoFieldTable({})), kSuccess);
    EXPECT_EQ(ReloadWith(TwoFieldTable({" 00000512.50"})), kDbfBadHeader);
}

}  // namespace
}  // namespace engine
