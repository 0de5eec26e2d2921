/*
 * Sorts one pair of arrays down and then up again, checking that payloads follow their keys.
 */
#include "transcoder/base/sort_pairs.h"

#include <gmock/gmock.h>

namespace transcoder {
namespace {

using ::testing::ElementsAre;

TEST(SortPairs, MovesPayloadsWithTheirKeys) {
    std::vector<int32_t> payloads = {10, 11, 12, 13};
    // A float can't hold 16777217 or 16777219 exactly, so keys passed through one would come back
    // changed. The two -5 show that ties keep 11 before 13 both ways.
    std::vector<int32_t> keys = {16777217, -5, 16777219, -5};

    SortPairs(payloads.data(), keys.data(), keys.size(), true);
    EXPECT_THAT(keys, ElementsAre(16777219, 16777217, -5, -5));
    EXPECT_THAT(payloads, ElementsAre(12, 10, 11, 13));

    SortPairs(payloads.data(), keys.data(), keys.size(), false);
    EXPECT_THAT(keys, ElementsAre(-5, -5, 16777217, 16777219));
    EXPECT_THAT(payloads, ElementsAre(11, 13, 10, 12));
}

}  // namespace
}  // namespace transcoder
