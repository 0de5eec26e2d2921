#include "transcoder/readers/exchange_tables.h"

#include <gtest/gtest.h>

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "transcoder/readers/dbf_reader.h"
#include "transcoder/readers/mktdt_writer.h"

namespace transcoder {
namespace {

// Rows that the exchanges have written: date and time, a suspended share, a bond, an ETF and an index.
constexpr const char* kShenzhenRows[] = {
    " 00000020101104    1.000    0.000    0.000           0            0.000   142523    0.000    0.000"
    "   0.00   0.00    0.000    0.000           0    0.000           0    0.000           0    0.000"
    "           0    0.000           0    0.000           1    0.000           0    0.000           0    "
    "0.000"
    "           0    0.000    12494912    0.000    12201525",
    " 000010S ST华新   14.630    0.000    0.000           0            0.000        0    0.00099999.999"
    " 133.00   0.00    0.000    0.000           0    0.000           0    0.000           0    0.000"
    "           0    0.000           0    0.000           0    0.000           0    0.000           0    "
    "0.000"
    "           0    0.000           0    0.000           0",
    " 101917国债917   105.030  104.200  104.200         130        13546.000        2  104.200  104.200"
    "   1.13   3.57   -0.830    0.000           0  106.500         210  104.990         200  104.700"
    "         100  104.500         100  104.490         200  104.000         100  102.020         200  "
    "102.000"
    "         100    0.000           0    0.000           0",
    " 159901深100ETF    4.329    4.327    4.394   263100314   1149521965.694     5816    4.418    4.326"
    " 433.20 438.63    0.065    0.004           0    4.399       20000    4.397      201000    4.396"
    "        3500    4.395      201400    4.394      246800    4.388       60400    4.387      921000    "
    "4.386"
    "      580000    4.385     1010400    4.384      200000",
    " 399300沪深300  3420.341 3426.460 3452.537  9766021000 138915270789.000        0 3475.465 3419.643"
    "   0.00   0.00   32.196   -0.105           0    0.000           0    0.000           0    0.000"
    "           0    0.000           0    0.000           0    0.000           0    0.000           0    "
    "0.000"
    "           0    0.000           0    0.000           0"};

TEST(ExchangeTables, HoldTheExchangesOwnRows) {
    const std::vector<FieldLayout> columns = SjshqColumns();
    const std::string head = MakeDbfHead(columns, std::size(kShenzhenRows));
    EXPECT_EQ(head.size(), 1153u);
    std::string file = head;
    for (const char* row : kShenzhenRows) file += row;
    const platform::TestFolder folder;
    platform::PutFile("sjshq.dbf", file + common::kDbfFileEnd);
    CDbfFile reader;
    ASSERT_EQ(reader.Open("sjshq.dbf"), common::kSuccess);

    const char* const names[] = {"HQZQDM", "HQZRSP", "HQZJCJ", "HQCJSL", "HQCJJE", "HQCJBS", "HQZDCJ",
                                 "HQSYL1", "HQSYL2", "HQSJW5", "HQSSL5", "HQSJW1", "HQBJW1", "HQBSL5"};
    std::string told;
    ForEachRow(reader, 0, [&](const TableRow& row) {
        for (const char* name : names)
            told += std::string(common::Trim(row.Text(reader.FindField(name)))) + ' ';
        // A writer puts the same texts into the same places.
        std::vector<std::string> texts;
        for (size_t i = 0; i < columns.size(); ++i)
            texts.emplace_back(common::Trim(row.Text(static_cast<int>(i))));
        EXPECT_EQ(MakeDbfRecord(columns, texts), row.Record());
        told += '\n';
    });
    EXPECT_EQ(
        told,
        "000000 1.000 0.000 0 0.000 142523 0.000 0.00 0.00 0.000 0 0.000 0.000 12201525 \n"
        "000010 14.630 0.000 0 0.000 0 99999.999 133.00 0.00 0.000 0 0.000 0.000 0 \n"
        "101917 105.030 104.200 130 13546.000 2 104.200 1.13 3.57 106.500 210 104.490 104.000 0 \n"
        "159901 4.329 4.394 263100314 1149521965.694 5816 4.326 433.20 438.63 4.399 20000 4.394 4.388 "
        "200000 \n"
        "399300 3420.341 3452.537 9766021000 138915270789.000 0 3419.643 0.00 0.00 0.000 0 0.000 0.000 0 "
        "\n");
}

TEST(ExchangeTables, AreAsLongAsTheExchangesOwn) {
    const std::tuple<std::vector<FieldLayout>, size_t, size_t> kTables[] = {{SjshqColumns(), 35, 352},
                                                                            {SjsxxnColumns(), 53, 302}};
    for (const auto& [columns, count, length] : kTables) {
        EXPECT_EQ(columns.size(), count);
        EXPECT_EQ(MakeDbfRecord(columns, std::vector<std::string>()).size(), length);
    }
}

// A bond distribution, a traded ETF and a suspended one.
TEST(ExchangeTables, ShanghaisLinesComeOutAsTheExchangeWroteThem) {
    constexpr std::string_view kNoLevel = "|      0.000|           0";
    std::string noLevels;
    for (int i = 0; i < 10; ++i) noLevels += kNoLevel;
    const std::string lines[] = {
        "MD003|751016|中信证券|               0|            0.00|    100.000|      0.000|      0.000|      "
        "0.000"
        "|      0.000|      0.000" +
            noLevels + "|T111    |00:00:00.000",
        "MD004|510050|50ETF   |       294221964|    786613651.00|      2.671|      2.668|      2.685|      "
        "2.664"
        "|      2.673|      0.000|      2.672|     2129300|      2.673|      210400|      2.671|     4650600"
        "|      2.674|     1762500|      2.670|     6979000|      2.675|     3166400|      2.669|      995900"
        "|      2.676|      627700|      2.668|      475900|      2.677|      349900|      2.674|      2.673"
        "|T111    |13:12:41.000",
        "MD004|510220|中小ETF |               0|            0.00|      5.450|      0.000|      0.000|      "
        "0.000"
        "|      0.000|      0.000" +
            noLevels + "|      5.373|      0.000|P010    |00:00:00.000"};
    const platform::TestFolder folder;
    const std::string file = MakeMktdtFile({20221208, 131245}, {std::begin(lines), std::end(lines)});
    EXPECT_TRUE(file.starts_with(
        "HEADER|MTP1.00 |      1315|    3|        |XSHG01|20221208-13:12:45.000|0|T100    \n"))
        << file;
    platform::PutFile("mktdt00.txt", file);
    CMktdtReader reader;
    ASSERT_EQ(reader.Open("mktdt00.txt"), common::kSuccess);
    ASSERT_EQ(reader.GetRecordCount(), std::size(lines));
    for (size_t i = 0; i < std::size(lines); ++i) EXPECT_EQ(MakeMktdtLine(reader.GetRecords()[i]), lines[i]);
}

}  // namespace
}  // namespace transcoder
