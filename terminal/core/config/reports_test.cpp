#include "terminal/core/config/reports.h"

#include "platform/clock.h"
#include "terminal/core/base/test_dbf.h"
#include "terminal/core/config/test_config_files.h"

namespace terminal {
namespace {

class ReportsTest : public ConfigFilesTest {
protected:
    static void Put(const std::string& name, const std::string& content) {
        PutFile(DataPath("ZADA\\HDBB\\" + name), content);
    }
};

TEST_F(ReportsTest, MenuEntriesNeedAName) {
    EXPECT_THAT(LoadReportMenu(), IsEmpty());
    Put("HDBBMENU.TXT", "涨幅,一周涨幅榜,12\r\n榜,太短,13\r\n成交,,12345");
    EXPECT_THAT(LoadReportMenu(),
                ElementsAre(FieldsAre("涨幅", "一周涨幅榜", 12), FieldsAre("成交", "", 12345)));
    Put("HDBBMENU.TXT", Repeated("涨幅,榜,1\n", 25));
    EXPECT_THAT(LoadReportMenu(), SizeIs(24));
}

TEST_F(ReportsTest, AColumnEndsWithItsLineWhetherItHasDecimalsOrNot) {
    Put("HBT0012.TXT",
        "股票代码,0,code,14,6\r\n涨幅,2,ZF,12,8.2\r\n家数,2,JS,7,5\r\nX,1,X,7,5\r\n评级,1,PJ,11,10.3\r\n现价,"
        "0,now,15,999\r\n");
    EXPECT_THAT(
        LoadReportTitles(12),
        ElementsAre(FieldsAre('0', "股票代码", "code", 14, 8, 0), FieldsAre('2', "涨幅", "ZF", 12, 8, 2),
                    FieldsAre('2', "家数", "JS", 7, 5, 0), FieldsAre('1', "评级", "PJ", 11, 10, 0),
                    FieldsAre('0', "现价", "now", 15, 255, 0)));
    Put("HBT0012.TXT", Repeated("评级,1,PJ,11,10\n", 11));
    EXPECT_THAT(LoadReportTitles(12), SizeIs(10));
    EXPECT_THAT(LoadReportTitles(13), IsEmpty());
}

TEST_F(ReportsTest, RowsHaveTheirCellsAndTheirSecurity) {
    Put("HBT0012.TXT", "评级,1,PJ,7,9\n代码,0,code,7,9\n现价,0,now,7,9\n没有,2,MY,7,9");
    const auto columns = LoadReportTitles(12);
    EXPECT_THAT(LoadReportTable(tables, columns, 12), IsEmpty());

    Put("HBD0012.DBF", MakeDbf({"CODE", "PJ", "NOW"}, {{"1.000002", " 买 入", "1"},
                                                       {"0.000001", "A一二三四五六七八九十", "2"},
                                                       {"9.600000", "", "3"},
                                                       {"", "", "4"}}));
    EXPECT_THAT(
        LoadReportTable(tables, columns, 12),
        ElementsAre(FieldsAre(ElementsAre("买入", "1.000002", "", "NoData"), StockRef(kShenzhen, 1, 1)),
                    FieldsAre(ElementsAre("A一二三四五六七八九", "0.000001", "", "NoData"), std::nullopt),
                    FieldsAre(SizeIs(4), std::nullopt), FieldsAre(SizeIs(4), std::nullopt)));

    Put("HBD0012.DBF", MakeDbf({"PJ"}, std::vector<std::vector<std::string>>(301, {"A"})));
    EXPECT_THAT(LoadReportTable(tables, columns, 12), SizeIs(300));
}

TEST_F(ReportsTest, AreCurrentForFourteenDaysByTheDateFirstRead) {
    platform::ManualClock clock({2023, 3, 5, 10, 0, 0});
    EXPECT_FALSE(ReportDate().IsReportDateCurrent());
    for (const char* date : {"20230306", "20230230", "20230219"}) {
        Put("HDBBTIME.TXT", date);
        EXPECT_TRUE(ReportDate().IsReportDateCurrent()) << date;
    }
    ReportDate date;
    EXPECT_TRUE(date.IsReportDateCurrent());
    Put("HDBBTIME.TXT", "20230306");
    clock.SetTime({2023, 3, 6, 0, 0, 0});
    EXPECT_FALSE(date.IsReportDateCurrent());
}

}  // namespace
}  // namespace terminal
