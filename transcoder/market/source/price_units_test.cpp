#include "transcoder/market/source/price_units.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

TEST(PriceUnits, PricesOfFeedsBecomeThoseOfTheQuotesUnit) {
    const struct {
        int price, from, to, converted;
    } cases[] = {{1234, 100, 1000, 12340},     {1234, 0, 1000, 1234},           {1234, 1000, 1000, 1234},
                 {12349, 10000, 1000, 1234},   {1234, 1000, 10000, 12340},      {-10, 300, 1000, -33},
                 {12345, 10000, 10000, 12345}, {2000000000, 1, 1000, INT32_MAX}};
    for (const auto& one : cases) {
        QuoteRecord quote{};
        quote.driverUnit = one.from;
        quote.priceUnit = one.to;
        EXPECT_EQ(PriceInOwnUnit(one.price, quote), one.converted) << one.price << "/" << one.from;
    }
}

}  // namespace
}  // namespace transcoder
