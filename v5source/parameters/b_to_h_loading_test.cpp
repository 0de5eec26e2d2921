#include <gmock/gmock.h>

#include "common/test_dbf.h"
#include "v5source/parameters/test_day.h"

namespace v5 {
namespace {

using testing::HasSubstr;

// A market with the shares 200002, and 200001, which the exchange's list has too. The first one's prices
// count in 1/100 yuan, the other's in 1/1000.
struct BToHLoading : testing::Test {
    BToHLoading() {
        test.options.bToHQuoteFile = "hghq.dbf";
        test.options.bToHInfoFile = "hgxx.dbf";
        test.Write("securities",
                   SecurityMarkup("200001", "<Symbol>深物业B</Symbol><SecurityType>5</SecurityType>"));
        PutInfo("F");
        PutQuotes("20240305", "12.34");
    }
    void PutInfo(const char* mark, const char* status = "1.Y.") const {
        test.WriteFile("hgxx.dbf",
                       common::MakeDbf({"XXZQDM", "XXZQJC", "XXJCQZ", "XXZTJG", "XXDTJG", "XXTPBZ"},
                                       {{"000000", "", "", "", "", ""},
                                        {"200001", "深物业B", status, "11.00", "9.00", mark},
                                        {"200002", "万科B", status, "13.58", "999999.999", mark}}));
    }
    // Columns are as wide as their texts, and must stay so.
    void PutQuotes(const char* date, const char* last) const {
        std::vector<std::string> names = {"HQZQDM", "HQZQJC", "HQZRSP", "HQJRKP", "HQZGCJ",
                                          "HQZDCJ", "HQZJCJ", "HQCJSL", "HQCJJE", "HQCJBS"};
        std::vector<std::vector<std::string>> rows = {
            {"000000", date, "", "", "", "", "", "", "", "93000"},
            {"200001", "深物业B", "10.00", "10.1", "10.3", "9.9", last, "700", "7000.5", "7"},
            {"200002", "万科B", "12.345", "12.2", "99999.9", "12.1", last, "800", "9876.5", "8"}};
        for (const auto& [column, number] :
             {std::pair("HQBJW", 10), {"HQBSL", 20}, {"HQSJW", 30}, {"HQSSL", 40}})
            for (int level = 1; level <= 5; ++level) {
                names.push_back(column + std::to_string(level));
                for (auto& row : rows) row.push_back(std::to_string(number + level));
            }
        test.WriteFile("hghq.dbf", common::MakeDbf(names, rows));
    }
    common::StockSnapshotL1Record Share(const char* code = "200002") {
        return store.GetDay()->stocks.GetByCode(code).value_or(common::StockSnapshotL1Record{});
    }
    void Load() {
        const std::shared_ptr<DayTables> day = test.Load();
        ASSERT_TRUE(day);
        store.PutDay(day);
    }
    void Rescan() {
        BToHShares& shares = test.loader.GetBToHShares();
        if (shares.Scan(*store.GetDay())) shares.Update(store);
    }

    TestDay test;
    MProcessIO store{test.options, test.host};
};

TEST_F(BToHLoading, AddsSharesThatTheExchangesListLacks) {
    Load();
    const common::NameCodeRecord name = store.GetDay()->names.GetByCode("200002").value();
    EXPECT_EQ(common::FieldText({name.name, sizeof(name.name)}), "万科B");
    EXPECT_EQ(name.type, TestDay::kOthers);
    EXPECT_EQ(+store.GetDay()->market.GetCategory(TestDay::kOthers)->codeCount, 1);

    const common::StockSnapshotL1Record share = Share();
    EXPECT_EQ(+share.day.prevClose, 1235u);
    EXPECT_EQ(+share.day.open, 1220u);
    // Nines stand for nothing.
    EXPECT_EQ(+share.day.high, 0u);
    EXPECT_EQ(+share.day.low, 1210u);
    EXPECT_EQ(+share.day.last, 1234u);
    EXPECT_EQ(+share.day.volume, 800);
    EXPECT_EQ(+share.day.amount, 9876.5);
    EXPECT_EQ(+share.tradeCount, 8u);
    EXPECT_EQ(+share.limitUp, 1358u);
    EXPECT_EQ(+share.limitDown, 0u);
    EXPECT_TRUE(share.bids[0].price == 1100 && share.bids[4].volume == 25);
    EXPECT_TRUE(share.asks[4].price == 3500 && share.asks[0].volume == 41);
    EXPECT_EQ(+Share("200001").day.last, 0u);
}

TEST_F(BToHLoading, RefreshesAllSharesAtEachScan) {
    Load();
    Rescan();
    EXPECT_EQ(+Share("200001").day.last, 12340u);
    EXPECT_EQ(store.GetDay()->extCodes.GetByCode("200002")->mark, 'F');
    EXPECT_EQ(std::string_view(store.GetDay()->names.GetByCode("200002")->status, 4), "1.Y.");
    test.testHost.TakePushes();
    Rescan();
    EXPECT_EQ(test.testHost.TakePushes(), "");

    // What the gateway tells since then stays until the table changes.
    store.OnStatus("200001", 'H');
    PutQuotes("20240305", "12.40");
    Rescan();
    EXPECT_EQ(+Share().day.last, 1240u);
    EXPECT_EQ(store.GetDay()->extCodes.GetByCode("200001")->mark, 'H');
    PutInfo("T");
    Rescan();
    EXPECT_EQ(store.GetDay()->extCodes.GetByCode("200001")->mark, 'T');
}

TEST_F(BToHLoading, TakesNoQuotesOfAnotherDay) {
    PutQuotes("20240304", "12.34");
    Load();
    EXPECT_EQ(+Share().day.prevClose, 1235u);
    EXPECT_EQ(+Share().day.last, 0u);
    test.testHost.TakeLog();
    Rescan();
    Rescan();
    EXPECT_EQ(test.testHost.TakeLog(), "2 深5版BTOH: BToH库日期(20240304)与市场日期(20240305)不一致\n");
    EXPECT_EQ(+Share().day.last, 0u);
    PutQuotes("20240305", "12.34");
    Rescan();
    EXPECT_EQ(+Share().day.last, 1234u);
}

TEST_F(BToHLoading, LeavesTheDayWithoutThemWhenATableIsMissing) {
    const auto loadWithout = [&](const char* path) {
        std::filesystem::rename(path, "away");
        test.testHost.TakeLog();
        Load();
        std::filesystem::rename("away", path);
        EXPECT_FALSE(store.GetDay()->names.GetByCode("200002"));
        Rescan();
        EXPECT_EQ(+Share("200001").day.last, 0u);
        return test.testHost.TakeLog();
    };
    EXPECT_THAT(loadWithout("hgxx.dbf"), HasSubstr("3 sendarix: B股转H股信息初始化失败[Err:-"));
    EXPECT_THAT(loadWithout("hghq.dbf"), HasSubstr("3 sendarix: B股转H股初始化失败[Err:-"));
    test.options.bToHQuoteFile.clear();
    EXPECT_THAT(loadWithout("hghq.dbf"), HasSubstr("1 sendarix: 深圳L1 配置不加载B股转H股\n"));
}

TEST_F(BToHLoading, ScansAgainAfterATableWasUnreadable) {
    Load();
    for (const char* path : {"hgxx.dbf", "hghq.dbf"}) {
        test.WriteFile(path, "being written");
        test.testHost.TakeLog();
        Rescan();
        EXPECT_THAT(test.testHost.TakeLog(), HasSubstr("库扫描[Err:-1610612714]\n")) << path;
        PutInfo("F");
    }
    PutQuotes("20240305", "12.50");
    Rescan();
    EXPECT_EQ(+Share().day.last, 1250u);
}

}  // namespace
}  // namespace v5
