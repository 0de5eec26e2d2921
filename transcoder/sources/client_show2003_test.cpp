#include "transcoder/sources/client_show2003.h"

#include <gtest/gtest.h>

#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

TEST(Show2003, ReadsThePublishedColumns) {
    TestExchange<CClientShow2003> exchange(kShanghai, "SHOW2003=show2003.dbf\n");
    exchange.host.state.UseDbfTime = 1;
    // Each column of the share holds its own number.
    std::string names = "S1|S2";
    std::string share = "600000|浦发银行";
    for (int i = 3; i <= 33; ++i) {
        names += "|S" + std::to_string(i);
        share += "|" + std::to_string(i);
    }
    std::string table =
        MakeTableOf(names, {"000000|093456||||20240305", "000001|上证指数|3000", share, "600001|停牌|5"});
    table[table.find("600001") - 1] = common::kDbfDeleted;
    PutFile("SHOW2003.DBF", table + common::kDbfFileEnd);

    ASSERT_TRUE(exchange.Start());
    EXPECT_EQ(exchange.source->MarketTime(), 93456);
    EXPECT_EQ(exchange.source->GetStockCount(), 3);
    EXPECT_EQ(exchange.Quote("000001").category, 0);
    EXPECT_EQ(exchange.Quote("600001").haltFlag, 1);
    const QuoteRecord quote = exchange.Quote("600000");
    EXPECT_EQ(Values(quote.category, quote.haltFlag, NameOf(quote)), std::tuple(1, 0, "浦发银行"));
    EXPECT_EQ(FiguresOf(quote), "3000 4000 6000 7000 8000 11 5");
    EXPECT_EQ(LevelsOf(quote),
              "9000x15 16000x17 18000x19 26000x27 28000x29 10000x21 22000x23 24000x25 30000x31 32000x33 ");
}

}  // namespace
}  // namespace transcoder
