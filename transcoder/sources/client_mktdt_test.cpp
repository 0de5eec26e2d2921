#include "transcoder/sources/client_mktdt.h"

#include <gmock/gmock.h>

#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

using common::KindByte;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Mktdt : public testing::Test {
protected:
    Mktdt() {
        MktdtRecord& share = records[1];
        share.open = 10.01;
        share.high = 10.35;
        share.low = 9.99;
        share.amount = 12345678.91;
        for (int i = 0; i < 5; ++i) {
            share.bids[i] = {10.22 - i * 0.01, 100.0 * (i + 1)};
            share.asks[i] = {10.23 + i * 0.01, 1000.0 * (i + 1)};
        }
        records[2].iopv = 2.503;
        SetText(records[3].tradingPhase, "P010");
        PutQuotes();
    }
    void PutQuotes() { PutFile("mktdt03.txt", MakeMktdtOf(20240305, 93456, records)); }
    static void PutCsi(int date, const char* last) {
        PutFile("csi.txt", MakeCsiFile(date, {{{"ZSDM", "000001"}, {"JC", "别名"}, {"SSZS", "1"}},
                                              {{"ZSDM", "H30001"},
                                               {"JC", "中证内地主题"},
                                               {"ZRSP", "5000"},
                                               {"DRKP", "5001"},
                                               {"DRZD", "5003.1236"},
                                               {"DRZX", "4999"},
                                               {"SSZS", last},
                                               {"CJL", "120000"},
                                               {"CJJE", "34.5"}}}));
    }

    TestExchange<CClientMktdt> exchange{
        kShanghai, "MKTDT=mktdt03.txt\nREFDATA=fjy.txt\nCSI=csi.txt\nBONDVALUE=zqgz.txt\n"};
    std::vector<MktdtRecord> records = {
        MakeMktdt(kMktdtIndex, "000001", "上证指数", 3000.1234, 3010.5, 2000),
        MakeMktdt(kMktdtShare, "600000", "浦发银行", 10, 10.23, 1200000),
        MakeMktdt(kMktdtFund, "510050", "50ETF", 2.5, 2.501, 3000),
        MakeMktdt(kMktdtBond, "019001", "国债01", 100, 0, 0),
    };
};

TEST_F(Mktdt, QuotesReachTheDataTree) {
    ASSERT_TRUE(exchange.Start());
    EXPECT_EQ(FiguresOf(exchange.Quote("600000")), "10000 10010 10350 9990 10230 1200000 12345678.91");
    EXPECT_EQ(LevelsOf(exchange.Quote("600000")),
              "10220x100 10210x200 10200x300 10190x400 10180x500 "
              "10230x1000 10240x2000 10250x3000 10260x4000 10270x5000 ");
    EXPECT_EQ(exchange.Quote("510050").status[0], 'T');
    const QuoteRecord bond = exchange.Quote("019001");
    EXPECT_EQ(FiguresOf(bond), "100000 0 0 0 0 0 0");
    EXPECT_EQ(Values(bond.unitSize, bond.haltFlag, NameOf(bond)), std::tuple(10, 1, "国债01  "));

    ASSERT_TRUE(exchange.OpenMarket());
    EXPECT_THAT(exchange.Pass(), IsEmpty());
    EXPECT_EQ(exchange.Now("000001").kind, KindByte(kShanghai, 0));
    EXPECT_EQ(FiguresOf(exchange.Now("000001")), "3000123 3010500 3010500 3010500 3010500 2000 60210");
    EXPECT_EQ(exchange.Now("019001").kind, KindByte(kShanghai, 4));
    EXPECT_EQ(exchange.Now("510050").kind, KindByte(kShanghai, 8));
    EXPECT_EQ(+exchange.Now("510050").stock.refValue, 2503);

    records[1].last = 10.24;
    records[1].volume += 500;
    records[1].amount = 12350000;
    records[1].bids[0] = {10.23, 700};
    PutQuotes();
    EXPECT_THAT(exchange.Pass(), ElementsAre("600000"));
    const common::NowRecord share = exchange.Now("600000");
    EXPECT_EQ(share.kind, KindByte(kShanghai, 1));
    EXPECT_EQ(FiguresOf(share), "10000 10010 10350 9990 10240 1200500 12350000");
    EXPECT_EQ(Values(share.curVolume, share.stock.bestBid.price, share.stock.bestBid.volume),
              std::tuple(500u, 10230u, 7u));
}

TEST_F(Mktdt, CsiIndexesAreListedFromAnOldFileAndQuotedFromTodays) {
    PutCsi(20240304, "5000");
    ASSERT_TRUE(exchange.Start());
    EXPECT_FALSE(exchange.source->IsIndexQuoteReady(kTestDate));
    EXPECT_EQ(FiguresOf(exchange.Quote("H30001")), "5000000 0 0 0 0 0 0");
    ASSERT_TRUE(exchange.OpenMarket());

    PutCsi(20240305, "5002");
    exchange.source->LoadBaseQuotes();
    EXPECT_TRUE(exchange.source->IsIndexQuoteReady(kTestDate));
    const QuoteRecord index = exchange.Quote("H30001");
    EXPECT_EQ(FiguresOf(index), "5000000 5001000 5003124 4999000 5002000 1200 345000");
    EXPECT_EQ(Values(index.changed, NameOf(index)), std::tuple(kCsiIndexMark, "中证内地"));
    // The exchange's own index stays the exchange's.
    EXPECT_THAT(exchange.Pass(), ElementsAre("H30001"));
    EXPECT_EQ(exchange.Now("H30001").kind, KindByte(kShanghai, 0));
    EXPECT_EQ(+exchange.Now("H30001").last, 5002000u);
}

TEST_F(Mktdt, AnEmptiedFileOfTodayHasNoQuotes) {
    ASSERT_TRUE(exchange.Start());
    PutFile("mktdt03.txt", MakeMktdtOf(20240305, 180000, {}));
    exchange.source->LoadBaseQuotes();
    EXPECT_FALSE(exchange.source->IsQuoteReady(kTestDate));
    PutQuotes();
    exchange.source->LoadBaseQuotes();
    EXPECT_TRUE(exchange.source->IsQuoteReady(kTestDate));
}

TEST_F(Mktdt, SideFilesAddProductsAndFacts) {
    PutFile("netdrv.ini", "[SHNDI]\nPath=ndi.txt\n[Path]\nSHCDRPATH=cdr.txt\n");
    PutFile("cdr.txt", "0,600000,C,0,1\n");
    PutFile("fjy.txt", MakeRefDataLine("600000", "别名", 1) + "\r\n" +
                           MakeRefDataLine("730001", "新股申购", 8.8) + "\r\n");
    PutFile("zqgz.txt", "S1=代码\nS2=日期\nS5=估值\n====\n019001|20240304| 100.1234|\n");
    PutFile("ndi.txt", MakePreIssueFile(20240305, {{{"S1", "751800"},
                                                    {"S2", "预发国债"},
                                                    {"S3", "50"},
                                                    {"S4", "49500"},
                                                    {"S5", "99"},
                                                    {"S6", "99.1"},
                                                    {"S7", "99.4"},
                                                    {"S8", "98.9"},
                                                    {"S9", "99.2"},
                                                    {"S10", "99.19"},
                                                    {"S11", "3"},
                                                    {"S12", "99.21"},
                                                    {"S13", "4"},
                                                    {"S28", "99.9"},
                                                    {"S29", "5"}}}));
    ASSERT_TRUE(exchange.Start());
    const QuoteRecord bond = exchange.Quote("751800");
    EXPECT_EQ(FiguresOf(bond), "99000 99100 99400 98900 99200 50 49500");
    EXPECT_EQ(LevelsOf(bond), "99190x3 0x0 0x0 0x0 0x0 99210x4 0x0 0x0 0x0 99900x5 ");
    EXPECT_EQ(NameOf(exchange.Quote("600000")), "浦发银行");
    EXPECT_EQ(exchange.source->GetCdrInfo().size(), 1u);

    ASSERT_TRUE(exchange.OpenMarket());
    EXPECT_EQ(exchange.Now("751800").kind,
              KindByte(kShanghai, exchange.data->GetKindTable()->FindByName(kPreIssueBoard)));
    EXPECT_EQ(+exchange.Now("730001").prevClose, 8800u);
    const MarketDay& day = *exchange.data->GetDay();
    EXPECT_EQ(+day.extras[day.FindStock("019001")].bondValuation, 1001234u);

    // The quote file takes a security over from a side file, for good.
    records.push_back(MakeMktdt(kMktdtBond, "751800", "预发国债", 99, 99.3, 60));
    PutQuotes();
    EXPECT_THAT(exchange.Pass(), ElementsAre("751800"));
    EXPECT_EQ(+exchange.Quote("751800").last, 99300u);
    EXPECT_THAT(exchange.Pass(), IsEmpty());
}

TEST_F(Mktdt, AnOpenMarketTakesWhatASideFileTellsLater) {
    ASSERT_TRUE(exchange.Start() && exchange.OpenMarket());
    PutFile("zqgz.txt", "S1=代码\nS2=日期\nS5=估值\n====\n019001|20240304| 100.1234|\n");
    exchange.Pass();
    exchange.data->WriteMinute(576);
    const MarketDay& day = *exchange.data->GetDay();
    EXPECT_EQ(+day.extras[day.FindStock("019001")].bondValuation, 1001234u);
}

TEST_F(Mktdt, ADamagedSideFileIsToldInOneLine) {
    PutFile("netdrv.ini", "[SHNDI]\nPath=ndi.txt\n");
    std::string file = MakePreIssueFile(20240305, {{{"S1", "751800"}}});
    PutFile("ndi.txt", file.replace(file.find("751800"), 6, "751801"));
    ASSERT_TRUE(exchange.Start());
    const std::string errors = TestLogs::Errors();
    EXPECT_THAT(errors, HasSubstr("[上海库]打开国债预发行文件[ndi.txt]错误,代码[0],校验错误\r\n"));
    EXPECT_EQ(errors.find("国债预发行"), errors.rfind("国债预发行"));
    for (int look = 0; look < 30; ++look) exchange.Pass();
    EXPECT_EQ(TestLogs::Errors(), errors);
}

}  // namespace
}  // namespace transcoder
