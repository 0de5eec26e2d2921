#include "common/volume.h"

#include <gtest/gtest.h>

#include <cmath>

namespace common {
namespace {

TEST(Volume, PacksToTheUnitOrTheHundred) {
    const struct {
        double quantity;
        uint32_t packed;
    } cases[] = {
        {0, 0},
        {1.4, 1},
        {1.5, 2},
        {2147483646.4, 0x7FFFFFFE},
        {2147483646.6, 0x8147AE14},
        {5000000000, 0x82FAF080},
        {214748364700.0, 0xFFFFFFFF},
        {214748364800.0, 0xFFFFFFFF},
        {HUGE_VAL, 0xFFFFFFFF},
        {-1e12, 0},
        {NAN, 0},
    };
    for (const auto& [quantity, packed] : cases) EXPECT_EQ(PackVolume(quantity), packed) << quantity;
}

TEST(Volume, Unpacks) {
    EXPECT_EQ(UnpackVolume(0x7FFFFFFE), 2147483646.0);
    EXPECT_EQ(UnpackVolume(0x8147AE14), 2147483600.0);
    EXPECT_EQ(UnpackVolume(0xFFFFFFFF), 214748364700.0);
}

}  // namespace
}  // namespace common
