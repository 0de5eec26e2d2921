/*
 * Checks ReadLinkedStocks against a made-up Shanghai day, first with no pairs to read and then
 * with an ini file written by the test. The same day is read once as Shanghai and once as
 * Shenzhen, so the market digit alone decides which groups count. The expected numbers are
 * positions in the day's list of quotes.
 */
#include "transcoder/app/engine/linked_stocks.h"

#include <gmock/gmock.h>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

TEST(LinkedStocks, OnlyWholePairsOfTheMarketCountInTheOrderOfTheirGroups) {
    const TestMarket market(
        kShanghai,
        {MakeQuote(kShanghai, 0, "000001", "上证指数"), MakeQuote(kShanghai, 0, "000016", "上证50"),
         MakeQuote(kShanghai, 8, "510050", "50ETF"), MakeQuote(kShanghai, 8, "510210", "综指ETF")});
    const MarketDay& day = *market.context.day;
    EXPECT_THAT(ReadLinkedStocks(kShanghai, day), ElementsAre());

    // Group 1 is written after group 100, yet its pair comes first. Its odd separators and
    // trailing text do no harm: only the first character and the six from offset 2 are read, so "0
    // 0000019" gives 000001, position 0.
    const std::tuple<int, const char*, const char*> groups[] = {
        {100, "0,510050", "0,000016"},
        {1, "0:510210;综指", "0 0000019"},
        // Codes that Shanghai has too.
        {3, "0,510050", "1,000001"},
        {4, "1,510050", "0,000001"},
        {5, "1,510210", "1,000016"},
        // Unknown, short, missing, beyond the last group.
        {6, "0,510300", "0,000001"},
        {7, "0,510050", "0,000300"},
        {8, "0,510050", "0,00001"},
        {9, "0,510050", ""},
        {10, "0", "0,000001"},
        {101, "0,510050", "0,000001"},
    };
    std::string content;
    for (const auto& [number, base, linked] : groups)
        content += common::Format("[关联组合%d]\r\n原个股=%s\r\n关联股=%s\r\n", number, base, linked);
    PutFile("cfg\\gggl.ini", content);
    EXPECT_THAT(ReadLinkedStocks(kShanghai, day), ElementsAre(FieldsAre(3, 0), FieldsAre(2, 1)));
    EXPECT_THAT(ReadLinkedStocks(kShenzhen, day), ElementsAre(FieldsAre(3, 1)));
}

}  // namespace
}  // namespace transcoder
