#include "terminal/charts/formulas/price_distribution.h"

#include <gmock/gmock.h>

namespace terminal {
namespace {

using testing::DoubleEq;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

BarRecord TradedBar(int32_t low, int32_t high, int64_t volume) {
    BarRecord bar;
    bar.low = low;
    bar.high = bar.close = high;
    bar.volume = volume;
    return bar;
}

// The steps with volume, by their numbers.
std::vector<std::pair<int, double>> TradedSteps(const PriceDistribution& distribution) {
    std::vector<std::pair<int, double>> steps;
    for (int i = 0; i < std::ssize(distribution.volumes); ++i)
        if (distribution.volumes[i] != 0) steps.emplace_back(i, distribution.volumes[i]);
    return steps;
}

TEST(PriceDistribution, SslCountsEachBarAtItsWeightedPrice) {
    // Weighted prices of 1000, 1003, 1010 and 1022.
    const Bars bars = {TradedBar(1000, 1000, 5), TradedBar(1000, 1004, 7), TradedBar(1010, 1010, 1),
                       TradedBar(1010, 1010, 2), TradedBar(1022, 1022, 4)};
    const PriceDistribution distribution = ComputeSsl(bars);
    EXPECT_EQ(distribution.highest, 1022);
    EXPECT_EQ(distribution.lowest, 1000);
    EXPECT_EQ(distribution.volumes.size(), 22u);
    EXPECT_THAT(TradedSteps(distribution), ElementsAre(Pair(0, 5), Pair(3, 7), Pair(10, 3), Pair(21, 4)));
    EXPECT_EQ(distribution.largestVolume, 7);

    EXPECT_EQ(ComputeWeightedPrices(bars).rows[1][0], 1003);
    EXPECT_EQ(ComputeWeightedPrices(bars).firstRows[0], 0);
}

TEST(PriceDistribution, ProfileSpreadsEachBarOverItsPrices) {
    // Steps of 10 from 1000 to 2050, the value of an average.
    Bars shown = {TradedBar(1000, 1014, 3), TradedBar(1500, 1500, 4)};
    shown[0].priceAverages[7] = 2050;
    const PriceDistribution own = ComputePriceVolumeProfile(shown, shown);
    EXPECT_EQ(own.highest, 2050);
    EXPECT_EQ(own.lowest, 1000);
    EXPECT_EQ(own.volumes.size(), 105u);
    EXPECT_THAT(TradedSteps(own), ElementsAre(Pair(0, DoubleEq(2)), Pair(1, DoubleEq(1)), Pair(50, 4)));
    EXPECT_EQ(own.largestVolume, 4);

    // Half of each of these bars lies beyond the shown prices.
    const Bars others = {TradedBar(995, 1004, 10), TradedBar(2046, 2055, 20)};
    EXPECT_THAT(TradedSteps(ComputePriceVolumeProfile(shown, others)),
                ElementsAre(Pair(0, DoubleEq(5)), Pair(104, DoubleEq(10))));
}

TEST(PriceDistribution, ProfileOfHighPricesCountsAtFewerPrices) {
    const Bars shown = {TradedBar(1000, 106000, 0)};
    const Bars traded = {TradedBar(1950, 2050, 8)};
    EXPECT_THAT(TradedSteps(ComputePriceVolumeProfile(shown, traded)), ElementsAre(Pair(0, 4), Pair(1, 4)));
}

// As damaged day lines have them.
TEST(PriceDistribution, ProfileOfImpossiblePricesTakesNoLonger) {
    const Bars bars(1000, TradedBar(INT32_MIN, INT32_MAX, 105));
    const PriceDistribution profile = ComputePriceVolumeProfile(bars, bars);
    EXPECT_THAT(profile.volumes, testing::Each(testing::DoubleNear(1000, 20)));
}

TEST(PriceDistribution, IsEmptyWithoutDifferentPrices) {
    for (const Bars& bars : {Bars(), Bars(3, TradedBar(1000, 1000, 5))}) {
        EXPECT_THAT(TradedSteps(ComputeSsl(bars)), IsEmpty());
        const PriceDistribution profile = ComputePriceVolumeProfile(bars, bars);
        EXPECT_THAT(TradedSteps(profile), IsEmpty());
        EXPECT_EQ(profile.highest, profile.lowest);
        EXPECT_EQ(profile.largestVolume, 0);
    }
}

}  // namespace
}  // namespace terminal
