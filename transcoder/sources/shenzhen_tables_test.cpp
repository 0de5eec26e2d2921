#include "transcoder/sources/shenzhen_tables.h"

#include "transcoder/sources/client_sjs.h"
#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

// Rows of 2010 and 2016 as the exchange wrote them, but for the order of their fields and without the levels.
TEST(ShenzhenTables, EachKindOfSecurityCountsInItsOwnUnits) {
    struct Case {
        const char* row;
        // As terminals get them: an index has its volume in lots and its amount in hundreds.
        double volume;
        double amount;
        int firstRatio;
        int secondRatio;
    };
    const Case cases[] = {
        {"000001|深发展Ａ|19.050|18.930|19.150|18.750|18.820|55789922|1055489473.790|32135|||||||||13.23",
         55789922, 1055489473.790, 1323, 0},
        {"159901|深100ETF|4.329|4.327|4.418|4.326|4.394|263100314|1149521965.694|5816|||||||||433.20|438.63",
         263100314, 1149521965.694, 43320, 4386},
        {"160706|嘉实 300|0.874|0.875|0.890|0.875|0.882|36262795|32110133.443|1442|||||||||87.54|88.32",
         36262795, 32110133.443, 8754, 883},
        {"101917|国债917|105.030|104.200|104.200|104.200|104.200|130|13546.000|2|||||||||1.13|3.57", 130,
         13546, 1130, 357},
        {"100303|国债0303|103.407|103.407|103.467|103.000|103.299|840|86803.590|54|||||||||0.00|0.00", 840,
         86803.59, common::kNoInterest, 0},
        {"524001|24样债01|101.000|101.000|101.000|101.000|101.000|130|131300.000|2|||||||||1.13|3.57", 130,
         131300, 1130, 357},
        {"131810|Ｒ-001|2.600|3.800|6.000|0.200|2.400|585888480|58588848000.000|644838|||||||||0.00",
         585888480, 58588848000, 0, 0},
        {"399300|沪深300|3535.081|3525.901|3583.718|3521.378|3564.040|23691835600|248322816338.600",
         236918356, 2483228163.386, 0, 0},
        {"395099|总 成 交|0.000|0.000|0.000|0.000|0.000|22789191021|341765343777.814|15441783", 22789191000,
         341765343777.814, 0, 0},
        {"399001|深证成指|11068.867|11039.622|11124.810|11026.297|11034.701|11337033964|154742772323.880",
         227891910, 3417653437.778, 0, 0},
    };
    TestExchange<CClientSjs> exchange{kShenzhen, "SJSHQ=sjshq.dbf\n"};
    std::vector<std::string> rows;
    for (const Case& test : cases) rows.push_back(test.row);
    PutShenzhenQuotes("sjshq.dbf", 20240305, rows);
    ASSERT_TRUE(exchange.Start());
    ASSERT_TRUE(exchange.OpenMarket());
    exchange.Pass();
    for (const Case& test : cases) {
        const common::NowRecord now = exchange.Now(std::string_view(test.row, 6));
        EXPECT_EQ(Values(common::UnpackVolume(now.volume), now.amount, now.peRatio),
                  std::tuple(test.volume, static_cast<float>(test.amount), test.firstRatio))
            << test.row;
        if (common::CategoryOfKind(now.kind) == 0) continue;
        EXPECT_EQ(+now.stock.refValue, test.secondRatio) << test.row;
    }
}

TEST(ShenzhenTables, TheOlderTableTellsWhoIsSuspended) {
    TestExchange<CClientSjs> exchange{kShenzhen, "SJSHQ=sjshq.dbf\nSJSXX=sjsxx.dbf\n"};
    PutShenzhenQuotes("sjshq.dbf", 20240305, {"000001|深发展Ａ|19.05", "000010|S ST华新|14.63"});
    PutFile("sjsxx.dbf", MakeTableOf("XXZQDM|XXTPBZ", {"000000", "000001|F", "000010|T"}));
    ASSERT_TRUE(exchange.Start());
    EXPECT_EQ(exchange.Quote("000001").status[0], '\0');
    EXPECT_EQ(exchange.Quote("000010").status[0], 'Y');
}

TEST(ShenzhenTables, OnlyIndexesReachTensOfThousands) {
    TestExchange<CClientSjs> exchange{kShenzhen, "SJSHQ=sjshq.dbf\n"};
    PutShenzhenQuotes("sjshq.dbf", 20240305, {"000001|深发展Ａ|9999.999", "980001|指数|12000"});
    ASSERT_TRUE(exchange.Start());
    EXPECT_EQ(Values(exchange.Quote("000001").prevClose, exchange.Quote("980001").prevClose),
              std::tuple(0u, 12'000'000u));
}

TEST(ShenzhenTables, BothLimitsAreMissingWhereTheUpperOneIs) {
    TestExchange<CClientSjs> exchange{kShenzhen, "SJSHQ=sjshq.dbf\nSJSXX=sjsxxn.dbf\n"};
    PutShenzhenQuotes("sjshq.dbf", 20240305, {"000001|深发展Ａ|19.05", "131810|Ｒ-001|2.600"});
    PutFile("sjsxxn.dbf", MakeTableOf("XXZQDM|XXZTJG|XXDTJG",
                                      {"000000", "000001|20.960|17.150", "131810|99999.999|0.010"}));
    ASSERT_TRUE(exchange.Start());
    EXPECT_EQ(Values(exchange.Quote("000001").limitUp, exchange.Quote("000001").limitDown),
              std::tuple(20960, 17150));
    EXPECT_EQ(Values(exchange.Quote("131810").limitUp, exchange.Quote("131810").limitDown), std::tuple(0, 0));
}

}  // namespace
}  // namespace transcoder
