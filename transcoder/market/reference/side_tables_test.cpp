#include "transcoder/market/reference/side_tables.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_road.h"

namespace transcoder {
namespace {

TEST(SideTables, AnEmptyTableLeavesItsFile) {
    TestRoad market(kShenzhen, {MakeQuote(kShenzhen, 4, "101301", "国债")});
    const std::string cdrPath = "sysdata\\realtime\\Sznse\\cdrcx.szn";
    const std::string valuationPath = "sysdata\\realtime\\Sznse\\szzqgz.dat";
    const auto write = [&](int count) {
        WriteCdrList(market.context, std::vector<CdrItem>(count, {"00100", 'C', {'0', '1'}, {}}));
        TakeBondValuations(market.context, market.writer,
                           std::vector<BondValuation>(count, {"10130", 65, {}}));
    };
    write(0);
    EXPECT_TRUE(platform::Exists(cdrPath));
    EXPECT_EQ(ReadWhole(cdrPath), "");
    EXPECT_FALSE(platform::Exists(valuationPath));

    for (const int count : {2, 1, 0}) write(count);
    EXPECT_EQ(ReadWhole(cdrPath), HeadOf(1) + std::string("00100\0C01\0\0\0", 12));
    EXPECT_EQ(ReadWhole(valuationPath), std::string("10130\0A", 7) + std::string(9, '\0'));
}

TEST(SideTables, WarrantsReplaceTheRowsOfATableThatIsThere) {
    TestMarket market(kShanghai, {});
    const TestLogs logs;
    const std::string path = "sysdata/history/Shase/shqzxx.dbf";
    const std::vector<WarrantRecord> warrants = {
        {"580001", "582001", "武钢认购", "600005", 'C', 1, 2, 'S', 'E', 3.5, 4.25, 0.5, {0, 2, 3, 20241122}}};
    platform::CreateFolders(market.context.HistoryFolder());
    WriteWarrantFile(market.context, warrants);
    EXPECT_FALSE(platform::Exists(path));
    EXPECT_EQ(logs.Errors(), "");

    for (const int missingBytes : {0, 100}) {
        PutTable(path,
                 "QZ_CODE|QZ_XQCODE|QZ_NAME|QZ_BDCODE|QZ_KIND|QZ_BALANCE|QZ_TOTAL|QZ_JSMODE|QZ_XQMODE|"
                 "QZ_JSPRICE|QZ_XQPRICE|QZ_XQSCALE|QZ_ONDATE|QZ_DEDATE|QZ_QONDATE|QZ_QDEDATE",
                 {"580998", "580999"});
        WriteWarrantFile(market.context, {});
        EXPECT_EQ(ReadRows(path).size(), 2u);
        std::filesystem::resize_file(path, std::filesystem::file_size(path) - missingBytes);
        WriteWarrantFile(market.context, warrants);
        EXPECT_THAT(ReadRows(path),
                    testing::ElementsAre("580001|582001|武钢认购|600005|C|1.000000|2.000000|S|E|"
                                         "3.500000|4.250000|0.500000||2|3|20241122"));
    }

    const FileSizeLimit limit(500);
    WriteWarrantFile(market.context, warrants);
    EXPECT_THAT(logs.Errors(), testing::HasSubstr("shqzxx.dbf]失败"));
}

}  // namespace
}  // namespace transcoder
