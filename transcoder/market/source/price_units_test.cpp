#include "transcoder/market/source/price_units.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

TEST(PriceUnits, PricesBecomeThousandthsUnlessTheyAreFiner) {
    const struct {
        int price, unit, scaled;
    } cases[] = {{1234, 100, 12340},    {1234, 0, 12340}, {-25, 100, -250},          {1234, 1000, 1234},
                 {12345, 10000, 12345}, {-10, 300, -33},  {2000000000, 1, INT32_MAX}};
    for (const auto& one : cases)
        EXPECT_EQ(ScalePriceToMilli(one.price, one.unit), one.scaled) << one.price << "/" << one.unit;
}

}  // namespace
}  // namespace transcoder
