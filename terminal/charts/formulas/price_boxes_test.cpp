#include "terminal/charts/formulas/price_boxes.h"

#include <gmock/gmock.h>

namespace terminal {
namespace {

TEST(PriceBoxes, FollowTheCloses) {
    const struct {
        const char* what;
        std::vector<int32_t> closes;
        std::vector<PriceBox> boxes;
    } cases[] = {
        {"nothing", {}, {}},
        {"too few bars", {10, 11, 12}, {}},
        {"no run of four", {10, 11, 10, 11, 12, 12, 13, 14, 13, 12}, {}},
        {"a run, and nothing after it", {10, 11, 12, 13}, {}},
        {"a run that begins late", {10, 11, 10, 11, 12, 13, 14}, {{13, 14}}},
        {"a rise turns at once", {10, 11, 12, 13, 9}, {{10, 9}}},
        {"a fall goes on", {13, 12, 11, 10, 9}, {{10, 9}}},
        {"a fall turns at once", {13, 12, 11, 10, 14}, {{13, 14}}},
        {"only beyond the last end", {10, 11, 12, 13, 13, 12, 14}, {{13, 14}}},
        {"turns only beyond the last four ends",
         {10, 11, 12, 13, 14, 11, 10, 12, 14, 9, 14, 15, 16},
         {{13, 14}, {13, 10}, {10, 9}, {10, 15}, {15, 16}}},
    };
    for (const auto& each : cases) {
        Bars bars(each.closes.size());
        for (size_t i = 0; i < bars.size(); ++i) bars[i].close = each.closes[i];
        EXPECT_EQ(ComputeTbl(bars), each.boxes) << each.what;
    }
}

}  // namespace
}  // namespace terminal
