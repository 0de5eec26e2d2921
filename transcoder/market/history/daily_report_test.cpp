#include "transcoder/market/history/daily_report.h"

#include <gmock/gmock.h>

#include "transcoder/market/history/test_close.h"

namespace transcoder {
namespace {

using testing::HasSubstr;

TEST(DailyReport, ShowsFinePricesLargeSumsAndWhatDidNotTrade) {
    QuoteRecord fund = MakeQuote(kShanghai, 1, "519001", "基金");
    fund.priceUnit = 10000;
    TestClose market(
        kShanghai,
        {MakeQuote(kShanghai, 0, "000001", "指数"), fund, MakeQuote(kShanghai, 1, "600000", "停牌"),
         MakeQuote(kShanghai, 2, "204001", "GC001"), MakeQuote(kShanghai, 2, "204007", "GC007")});
    CategoryTable categories = MakeCategories(kShanghai);
    categories.count = 3;
    SetText(categories.kinds[1].name, "LOF基金");
    SetText(categories.kinds[2].name, "回购");
    market.SetCategories(categories);
    market.Trade(1, 0, 10000, 3e9);
    market.Trade(1, 1, 12340, 100);
    market.Trade(1, 3, 8000, 0x1p35);
    market.Trade(1, 4, 8000, 0x1p37);
    const std::string path = market.context.files.PathOf("TODAY");
    platform::ReplaceFile(path, std::string(100000, '#'));

    ASSERT_TRUE(WriteToday(market.Close()));
    const std::string text = ReadWhole(path);
    EXPECT_THAT(text, HasSubstr("大盘： 300000000000 "));
    EXPECT_THAT(text, HasSubstr("Ａ股指数：    0.000     0.000     0.000     0.000    +0.000\r\n"));
    EXPECT_THAT(
        text,
        HasSubstr("519001     基金   +0.23    1.234    1.234    1.234    1.234        100       0.12 \r\n"
                  "600000     停牌   ---     ---      ---      ---      ---       ---        ---   \r\n"));
    EXPECT_THAT(text, HasSubstr("<<< LO F 基 金 震 幅 排 行 表 >>>"));
    EXPECT_THAT(text, HasSubstr("<<< 回 购  震 幅 排 行 表 >>>"));
    EXPECT_THAT(
        text, testing::EndsWith(
                  "204007    GC007   -2.00109951162.78     8.000    8.000    8.000    8.000137438953500 \r\n"
                  "204001    GC001   -2.0027487790.69     8.000    8.000    8.000    8.00034359738400 \r\n"));
}

}  // namespace
}  // namespace transcoder
