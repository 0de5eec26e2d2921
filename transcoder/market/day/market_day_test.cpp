#include "transcoder/market/day/market_day.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

TEST(MarketDay, FindsCodesWithAndWithoutBlanks) {
    const TestMarket hongKong(kHongKong,
                              {MakeQuote(kHongKong, 0, "HSI", ""), MakeQuote(kHongKong, 1, "00700", "")});
    const MarketDay& day = *hongKong.context.day;
    const struct {
        const char* code;
        int position;
    } kCases[] = {{"HSI", 0},
                  {"HSI   ", 0},
                  {"00700 ", 1},
                  {"0070", CCodeQuickSearch::kNotFound},
                  {" ", CCodeQuickSearch::kNotFound},
                  {"", CCodeQuickSearch::kNotFound}};
    for (const auto& test : kCases) EXPECT_EQ(day.FindStock(test.code), test.position) << test.code;
}

}  // namespace
}  // namespace transcoder
