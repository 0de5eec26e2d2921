#include "transcoder/drivers/shenzhen_additions.h"

#include <gmock/gmock.h>

#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<std::string> CodesOf(const QuoteList& quotes) {
    std::vector<std::string> codes;
    for (int i = 0; i < quotes.Count(); ++i) {
        EXPECT_EQ(+quotes[i].position, i);
        codes.emplace_back(quotes[i].Code());
    }
    return codes;
}

// A driver with one security, and today's files.
class Additions : public testing::Test {
protected:
    Additions() {
        quotes.Add(MakeQuote(kShenzhen, 1, "000001", "平安银行"));
        PutFile("cfg\\ofpath.ini", "[开放式基金行情库路径]\n1.开放式基金行情库路径=funds\n");
        PutFile("funds\\jjxx.dbf",
                MakeTableOf("JJDM|JJMC|NAV|CLBZ", {"070001|成长|1.23456|3", "000001|别名|2", "../../|路径|1",
                                                   "070001|重复|2", "070002"}));
        PutFile("cfg\\hgpath.ini", "[深证B转H股行情库文件]\n港股行情库=hghq.dbf\n港股信息库=hgxx.dbf\n");
        PutFile("netdrv.ini", "[Para]\nSZ_BCHVOLRATE=0.01\nSZ_BCHABVOLRATE=0.5\n");
        PutShenzhenQuotes("hghq.dbf", 20240305, rows);
        PutShenzhenInformation("hgxx.dbf", information);
    }

    const platform::TestFolder folder;
    const TestLogs logs;
    const EngineSettings settings{.SzDrvMode = 0, .RecordsOnce = 1, .KFJJMarketID = 1};
    QuoteList quotes;
    std::vector<std::string> rows = {"299901|中集Ｈ|12|12.1|12.5|11.9|12.2|900000000|5|7|12.19|100",
                                     "000001|别名|1", "299902|万科Ｈ|3.4564"};
    std::vector<std::string> information = {"000001|H...|1|1", "299901|H...|13|11", "299902|....|120000|1"};
};

TEST_F(Additions, OpenFundsFollowTheDriversSecurities) {
    const OpenFundFile funds(settings);
    funds.AddTo(quotes);
    EXPECT_THAT(CodesOf(quotes), ElementsAre("000001", "070001", "070002"));
    const QuoteRecord& fund = quotes[1];
    EXPECT_EQ(FiguresOf(fund), "10000 12346 12346 12346 12346 0 0");
    EXPECT_EQ(Values(fund.changed, fund.market, fund.category, fund.priceUnit, fund.unitSize),
              std::tuple(111, 1, 11, 10000, 3));
    EXPECT_EQ(NameOf(fund), "成长    ");
    EXPECT_THAT(logs.SystemLog(), HasSubstr("[深圳库]打开文件[funds\\jjxx.dbf], 加载开放基金[2]个"));

    for (const EngineSettings& without :
         {EngineSettings{.KFJJMarketID = 0}, EngineSettings{.SzDrvMode = 1, .KFJJMarketID = 1}}) {
        QuoteList none;
        OpenFundFile(without).AddTo(none);
        EXPECT_EQ(none.Count(), 0);
    }
    platform::DeleteFile("funds\\jjxx.dbf");
    funds.AddTo(quotes);
    EXPECT_THAT(logs.Errors(),
                AllOf(HasSubstr("[深圳库]打开文件[funds\\jjxx.dbf]错误"), HasSubstr(",文件不存在")));
    EXPECT_EQ(quotes.Count(), 3);
}

class Btoh : public Additions {
protected:
    // The adapter puts the new table in, and the market takes all of it.
    void LogIn() {
        EXPECT_TRUE(shares.AddTo(quotes));
        QuoteList taken = quotes;
        for (int i = 0; i < taken.Count(); ++i) taken[i].changed = 0;
        table.Replace(std::move(taken));
    }
    // The codes that a pass of the second thread changed.
    std::vector<std::string> Pass() {
        shares.Update(table, pacing);
        std::vector<std::string> codes;
        QuoteRecord quote;
        for (int i = table.Count(); (i = table.TakeChanged(i - 1, quote)) >= 0;) {
            EXPECT_EQ(+quote.changed, 141);
            codes.emplace(codes.begin(), quote.Code());
        }
        return codes;
    }
    QuoteRecord Quote(std::string_view code) const {
        QuoteRecord quote{};
        EXPECT_TRUE(table.Copy(code, quote)) << code;
        return quote;
    }

    BtohShares shares{settings};
    QuoteTable table;
    Pacing pacing;
};

TEST_F(Btoh, SharesFollowTheDriversSecurities) {
    LogIn();
    EXPECT_THAT(CodesOf(quotes), ElementsAre("000001", "299901", "299902"));
    EXPECT_EQ(NameOf(quotes[0]), "平安银行");
    EXPECT_EQ(+quotes[0].limitUp, 0u);
    const QuoteRecord& share = quotes[1];
    EXPECT_EQ(FiguresOf(share), "12000 12100 12500 11900 12200 9000000 5");
    EXPECT_EQ(Values(share.changed, share.market, share.category, share.unitSize, share.bids[0].volume),
              std::tuple(141, 1, 12, 100, 50.0));
    EXPECT_EQ(FactsOf(share), "H... 13000 11000");
    EXPECT_EQ(FactsOf(quotes[2]), ".... 0 1000");
}

TEST_F(Btoh, SharesFollowTheirFilesBetweenLogins) {
    LogIn();
    EXPECT_THAT(Pass(), IsEmpty());
    rows = {"299901|中集Ｈ|12|12.1|12.5|11.9|12.3|900000100|5", "299903|新股Ｈ|1", "000001|别名|2",
            "299902|万科Ｈ|3.4569|3.5"};
    PutShenzhenQuotes("hghq.dbf", 20240305, rows);
    SetFileTime("hghq.dbf", kNanos);
    int steps = 3;
    pacing.SetDuties({}, [&] { return steps-- == 0; });
    EXPECT_THAT(Pass(), ElementsAre("299901"));
    EXPECT_THAT(Pass(), ElementsAre("299902"));
    EXPECT_EQ(FiguresOf(Quote("299901")), "12000 12100 12500 11900 12300 9000001 5");
    EXPECT_EQ(FiguresOf(Quote("299902")), "3457 3500 0 0 0 0 0");
    EXPECT_EQ(FactsOf(Quote("299901")), "H... 13000 11000");

    std::ranges::reverse(information);
    information.back() = "000001|X...|2|2";
    information.front() = "299902|X...|4|3";
    PutShenzhenInformation("hgxx.dbf", information);
    EXPECT_THAT(Pass(), ElementsAre("299902"));
    EXPECT_EQ(FactsOf(Quote("299902")), "X... 4000 3000");

    PutShenzhenQuotes("hghq.dbf", 20240304, {"299901|中集Ｈ|1"});
    EXPECT_THAT(Pass(), IsEmpty());
    EXPECT_THAT(logs.Errors(), HasSubstr("[深圳库]B转H股行情未就绪,行情库日期[20240304],系统日期[20240305]"));
}

TEST_F(Btoh, AnotherDaysFileListsItsSharesAndAnEmptyOneWaitsForTheNextLogin) {
    PutShenzhenQuotes("hghq.dbf", 20240305, {});
    LogIn();
    EXPECT_EQ(quotes.Count(), 1);
    PutShenzhenQuotes("hghq.dbf", 20240304, rows);
    EXPECT_THAT(Pass(), IsEmpty());
    LogIn();
    EXPECT_EQ(FiguresOf(Quote("299901")), "12000 0 0 0 0 0 0");
    EXPECT_EQ(FactsOf(Quote("299901")), "H... 13000 11000");
    PutShenzhenQuotes("hghq.dbf", 20240305, rows);
    EXPECT_THAT(Pass(), ElementsAre("299901"));
}

TEST_F(Btoh, ALoginWaitsForThePassThatReadsTheFiles) {
    LogIn();
    platform::Event isReading;
    platform::Event mayEnd(platform::Event::Kind::kManualReset);
    pacing.SetDuties(
        [&] {
            isReading.Set();
            mayEnd.Wait(platform::kForever);
        },
        {});
    platform::Thread second;
    second.Start("UpBcH", [&] { shares.Update(table, pacing); });
    isReading.Wait(platform::kForever);
    platform::Thread login;
    QuoteList next;
    login.Start("login", [&] { shares.AddTo(next); });
    EXPECT_FALSE(login.WaitForEnd(50));
    mayEnd.Set();
    login.WaitForEnd(platform::kForever);
    EXPECT_EQ(next.Count(), 3);
    second.WaitForEnd(platform::kForever);
}

TEST_F(Btoh, WithoutTheFilesThereAreNoShares) {
    platform::DeleteFile("hgxx.dbf");
    EXPECT_FALSE(shares.AddTo(quotes));
    EXPECT_EQ(quotes.Count(), 3);
    EXPECT_THAT(logs.Errors(), HasSubstr("[深圳库]打开B转H股信息文件[hgxx.dbf]错误"));

    platform::DeleteFile("hghq.dbf");
    BtohShares missing(settings);
    EXPECT_THAT(logs.Errors(), HasSubstr("[深圳库]B转H股行情文件[hghq.dbf]不存在,不扫描B转H股行情文件"));
    PutShenzhenQuotes("hghq.dbf", 20240305, rows);
    BtohShares inFileMode({.SzDrvMode = 1});
    for (BtohShares* const without : {&missing, &inFileMode}) {
        QuoteList none;
        EXPECT_FALSE(without->IsOn());
        EXPECT_TRUE(without->AddTo(none));
        EXPECT_EQ(none.Count(), 0);
    }
}

}  // namespace
}  // namespace transcoder
