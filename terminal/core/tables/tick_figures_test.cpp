#include "terminal/core/tables/tick_figures.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(TickFigures, KnowABuyerFromASellerAtTheSmallestSpread) {
    const struct {
        int32_t price, bid, ask;
        int side;
    } trades[] = {{1001, 1001, 1002, -1},
                  {1002, 1001, 1002, 1},
                  {1002, 1001, 1003, 0},
                  {1002, 1002, 0, -1},
                  {1002, 0, 1002, 1},
                  {1002, 0, 0, 0},
                  {2'000'000'000, 1'999'999'999, 2'000'000'000, 1}};
    for (const auto& [price, bid, ask, side] : trades) {
        const int64_t told = SideOfPrice(price, bid, ask);
        EXPECT_EQ((told > 0) - (told < 0), side) << price << ' ' << bid << ' ' << ask;
    }
}

}  // namespace
}  // namespace terminal
