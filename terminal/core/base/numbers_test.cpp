/*
 * Runs a table of reals through Truncated and Rounded, with halves of both signs and values beyond
 * 32 bits.
 */
#include "terminal/core/base/numbers.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(Numbers, KeepTheLowBitsAndGiveZeroForWhatHasNoValue) {
    // 0x1p32 + 7.25 keeps 7, its low 32 bits; 1e30 is beyond 2^63 and gives 0.
    const std::tuple<double, int32_t, int32_t> cases[] = {
        {2.5, 2, 3}, {-2.5, -2, -3},    {0x1p32 + 7.25, 7, 7}, {0x1p31, INT32_MIN, INT32_MIN},
        {NAN, 0, 0}, {-INFINITY, 0, 0}, {1e30, 0, 0}};
    for (const auto& [value, truncated, rounded] : cases) {
        EXPECT_EQ(Truncated(value), truncated) << value;
        EXPECT_EQ(Rounded(value), rounded) << value;
    }
}

}  // namespace
}  // namespace terminal
