#include "terminal/quotes/pages/report_table.h"

#include "terminal/core/base/test_dbf.h"
#include "terminal/quotes/pages/test_figure_list.h"

namespace terminal {
namespace {

using ::testing::HasSubstr;

constexpr ScreenCode kFirstReport = MakeCode(kReportGroup, 1);
constexpr ScreenCode kSecondReport = MakeCode(kReportGroup, 2);

class ReportTableTest : public FigureListTest {
protected:
    ReportTableTest() {
        firstRowY = 43;
        SetScreens({{ScreenId::kReportTable, Make<ReportTable>},
                    {ScreenId::kRealtime, Make<EmptyPage>},
                    {ScreenId::kTextFile, Make<EmptyPage>}});
        BringReports();
        terminal.reportMenu = {{"评级", "一周评级", 7}, {"成交", "成交排行", 8}, {"空表", "空表", 9}};
    }

    static void Put(const char* name, const std::string& content) {
        PutFile(DataPath("ZADA\\HDBB\\").append(name), content);
    }

    // Three pages of shares "N0" and so on: the later one stands, the higher is its number.
    void PutFiftyShares() {
        MakeMarket(tables, kShanghai, {{"指数"}, {"上证Ａ股", NumberedSecurities(600000, 50)}});
        Put("HBT0007.TXT", "名称,0,code,15,8\n涨幅,0,rde,15,7\n评级,1,PJ,14,4\n得分,2,DF,11,6\n");
        std::vector<std::vector<std::string>> rows;
        for (int i = 0; i < 50; ++i)
            rows.push_back({common::Format("0,%d", 600000 + i), "买入", std::to_string(i)});
        Put("HBD0007.DBF", MakeDbf({"CODE", "PJ", "DF"}, rows));
    }

    void Open() { StartByMenu(kFirstReport); }
};

TEST_F(ReportTableTest, ShowsTextsBesideLiveQuotes) {
    Put("HBT0007.TXT",
        "名称,0,code,15,8\n现价,0,now,15,7\n涨幅,0,rde,15,7\n总手,0,volume,15,7\n评级,1,PJ,14,8\n"
        "得分,2,DF,11,6\n说明,1,SM,11,39\n");
    Put("HBD0007.DBF", MakeDbf({"CODE", "PJ", "DF", "SM"}, {{"0,600000", "买入", "7.5", "A"},
                                                            {"0,699999", "中性", "12", "B"},
                                                            {"0,600001", "", "", "C"}}));
    TradeBank(tables);
    Open();
    EXPECT_EQ(screen.Text({1, 1, 638, 19}), "股市风云榜 －一周评级 按F10查看说明");
    // The last column has no room.
    EXPECT_EQ(screen.Text({1, 22, 638, 37}), "名称 现价 涨幅 总手 评级 得分");
    EXPECT_EQ(Row(0), "样本银行 10.25 +2.50% 12345 买入 7.5");
    EXPECT_EQ(Row(1), "中性 12");
    EXPECT_EQ(Row(2), "中国样品 -- -- --");
    EXPECT_TRUE(Stands("得分", {598, 22}, Colour::kTableHead));
    EXPECT_TRUE(Stands("7.5", {614, 43}, 11));

    QuoteSlot& slot = *tables.ChangeSlot(kBank);
    slot.last = 9000;
    EXPECT_THAT(Row(0), HasSubstr("10.25"));
    slot.changed = kAllChanged;
    Pass(kNoKey);
    EXPECT_EQ(Row(0), "样本银行 9.00 -10.00% 12345 买入 7.5");
    slot.bids[0] = slot.asks[0] = {9000, 12};
    slot.changed = kAllChanged;
    Pass(kNoKey);
    EXPECT_EQ(Row(0), "样本银行 9.00 -10.00% 12345 买入 7.5");
    // The last column reaches below the right edge of the cursor.
    EXPECT_EQ(PixelsAt(screen.GetPicture(), {637, 50}, 1), PixelsAt(screen.GetPicture(), {2, 50}, 1));
}

TEST_F(ReportTableTest, KeysMoveTurnAndSort) {
    PutFiftyShares();
    tables.ChangeSlot(kShanghai, 30)->last = 10500;
    tables.ChangeSlot(kShanghai, 20)->last = 9500;
    const std::pair<const char*, const char*> kCases[] = {
        {"Down Down Up", "[N1]"},
        {"Up", "[N44]"},
        {"PgUp Down Down Down Down Down", "[N49]"},
        {"PgUp Down Down Down Down Down Down", "[N0]"},
        {"PgDn Down", "[N23]"},
        {"PgDn Up", "[N0]"},
        {"PgDn PgDn PgDn", "[N0]"},
        {"End Home Tab Left", "[N0]"},
        {"+", "[N30]"},
        // The order is kept. What hasn't been traded comes behind all that fell.
        {"Down", "[N20]"},
        {"+", "[N49]"},
        {"+", "[N0]"},
    };
    for (const auto& [keys, boxed] : kCases) {
        Open();
        Press(keys);
        EXPECT_EQ(Boxed(), boxed) << keys;
    }
}

TEST_F(ReportTableTest, RowsWithoutASecurityStandLastInTheirOrder) {
    PutFiftyShares();
    Put("HBD0007.DBF", MakeDbf({"CODE", "PJ", "DF"}, {{"9,600001", "甲", "1"},
                                                      {"0,600001", "乙", "2"},
                                                      {"", "丙", "x"},
                                                      {"0,600002", "丁", "10"},
                                                      {"", "戊", "9"}}));
    tables.ChangeSlot(kShanghai, 2)->last = 10500;
    const auto expectOrder = [&](const char* key, std::initializer_list<const char*> order) {
        Press(key);
        int row = 0;
        for (const char* rating : order) EXPECT_THAT(Row(row++), HasSubstr(rating)) << key;
    };
    Open();
    expectOrder("+", {"丁", "乙", "甲", "丙", "戊"});
    expectOrder("+", {"丁", "戊", "乙", "甲", "丙"});
    expectOrder("+", {"甲", "乙", "丙", "丁", "戊"});
}

TEST_F(ReportTableTest, TheOrderOfTheFileIsThatOfTheFileAsItIsNow) {
    PutFiftyShares();
    Open();
    Press("+ + PgUp Down Down");
    EXPECT_EQ(Boxed(), "[N3]");
    Put("HBD0007.DBF", MakeDbf({"CODE", "PJ", "DF"}, {{"0,600005", "买入", "1"}, {"0,600004", "买入", "2"}}));
    Press("+");
    EXPECT_EQ(Name(0), "N5");
    EXPECT_EQ(Row(2), "");
    EXPECT_EQ(Boxed(), "[N4]");
}

TEST_F(ReportTableTest, EnterHandsTheRowsWithASecurityToTheRealtimeScreen) {
    PutFiftyShares();
    Put("HBD0007.DBF",
        MakeDbf({"CODE", "PJ", "DF"}, {{"", "", "9"}, {"0,600007", "", "8"}, {"0,600003", "", "7"}}));
    Open();
    Press("Enter");
    EXPECT_EQ(context.code, kFirstReport);
    Press("Down Down Enter");
    EXPECT_EQ(context.code, DefaultRealtimeCode(terminal, kShanghai));
    EXPECT_EQ(CodesOf(tables, terminal.lists.BuildStockList(context.list)), "600007 600003");
    EXPECT_EQ(tables.QuoteOf(context.stock).code, "600003");
    Press("Esc");
    EXPECT_EQ(Boxed(), "[N3]");
}

TEST_F(ReportTableTest, LeadsToItsNeighboursAndItsExplanation) {
    PutFiftyShares();
    Put("HBT0008.TXT", "名称,0,code,15,8\n现价,0,now,15,7\n");
    Put("HBD0008.DBF", MakeDbf({"CODE"}, {{"0,600009"}}));
    Open();
    // The next report can't be sorted by its fourth column, nor by the first.
    Press("+ + *");
    EXPECT_EQ(context.code, kSecondReport);
    EXPECT_EQ(Boxed(), "[N9]");
    Press("+ * Enter + Down");
    EXPECT_EQ(screen.Text(kWorkArea), "股市风云榜 －空表 按F10查看说明");
    Press("*");
    EXPECT_EQ(context.code, kFirstReport);
    Press("/ /");
    EXPECT_EQ(context.code, kSecondReport);
    Press("F10");
    EXPECT_EQ(context.code, 0x7D0B0000u);
    EXPECT_EQ(context.item, 8);
    Press("Esc");
    EXPECT_EQ(context.code, kSecondReport);
    Press("Esc");
    EXPECT_EQ(context.code, MakeCode(kReportGroup));
}

}  // namespace
}  // namespace terminal
