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

TEST(TickFigures, TellNoTradesOfATickBesideOneWithoutTheirCount) {
    // Volume and trades of the day so far. A source without a count had the market for two ticks.
    const std::pair<uint32_t, int32_t> days[] = {{0, 0},    {1000, 5},   {1100, 7},  {1200, 0},
                                                 {1300, 0}, {1400, 900}, {1500, 903}};
    std::vector<int64_t> told;
    for (size_t i = 1; i < std::size(days); ++i) {
        const auto tickOf = [](const auto& day) {
            return TickRecord{.volume = day.first, .tradeValue = day.second};
        };
        told.push_back(std::max<int64_t>(
            TradesIn(SideData(), {kShanghai, 1, 0}, tickOf(days[i]), tickOf(days[i - 1])), 0));
    }
    EXPECT_EQ(told, (std::vector<int64_t>{5, 2, 0, 0, 0, 3}));
}

}  // namespace
}  // namespace terminal
