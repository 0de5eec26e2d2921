#include "terminal/charts/formulas/breadth_formulas.h"

#include <gtest/gtest.h>

#include "terminal/charts/formulas/test_formulas.h"

namespace terminal {
namespace {

Bars IndexBars() {
    Bars bars = WorkedBars();
    for (int i = 0; i < std::ssize(bars); ++i) {
        bars[i].rising = 700 - 50 * i;
        bars[i].falling = 400 + 10 * (i % 3);
    }
    return bars;
}

struct DayClose {
    int32_t date;
    int32_t close;
};

Bars DatedBars(const std::vector<DayClose>& days) {
    Bars bars;
    for (const DayClose& day : days) bars.push_back({{.date = day.date, .close = day.close}});
    return bars;
}

TEST(BreadthFormulas, GiveTheWorkedFigures) {
    const Bars bars = IndexBars();
    ExpectRows({
        {"ADL", ComputeAdl(bars, 3), 12, {-120000, 170000}},
        {"C&A", ComputeCa(bars, 3), 12, {126990, 161389, -68798, -38399}},
    });
    EXPECT_THAT(ComputeAdl(bars, 3)->firstRows, testing::ElementsAre(0, 2, 13, 13, 13, 13));
    EXPECT_THAT(ComputeCa(bars, 3)->firstRows, testing::ElementsAre(0, 2, 0, 0, 13, 13));
}

TEST(BreadthFormulas, CompareAStockWithItsIndexOnCommonDays) {
    // The index misses day 3, the stock day 1.
    const Bars index = DatedBars({{0, 3000000}, {1, 3030000}, {2, 3000000}, {4, 3060000}, {5, 3060000}});
    const Bars stock = DatedBars({{0, 10000}, {2, 10200}, {3, 10100}, {4, 10300}, {5, 10300}});
    const auto rad = ComputeRad(stock, index, 2);
    ExpectRows({
        {"RAD", rad, 1, {5980, 0}},
        {"RAD", rad, 2, {5980, 5980}},
        {"RAD", rad, 3, {5940, 5960}},
        {"RAD", rad, 4, {5940, 5940}},
        {"without an index", ComputeRad(stock, {}, 2), 4, {0, 0}},
        {"without a close before", ComputeRad(DatedBars({{0, 0}, {1, 200}}), index, 1), 1, {-2000, -2000}},
    });
    EXPECT_THAT(rad->firstRows, testing::ElementsAre(1, 2, 5, 5, 5, 5));
}

TEST(BreadthFormulas, TakeShortSeriesAndRefuseNoAverage) {
    const Bars index = IndexBars();
    for (const int count : {0, 1}) {
        const Bars bars(index.begin(), index.begin() + count);
        EXPECT_EQ(ComputeAdl(bars, 2)->Count(), count);
        EXPECT_EQ(ComputeCa(bars, 2)->Count(), count);
        EXPECT_EQ(ComputeRad(bars, index, 2)->Count(), count);
    }
    EXPECT_FALSE(ComputeAdl(index, 0));
    EXPECT_FALSE(ComputeCa(index, 0));
    EXPECT_FALSE(ComputeRad(index, index, 0));
}

}  // namespace
}  // namespace terminal
