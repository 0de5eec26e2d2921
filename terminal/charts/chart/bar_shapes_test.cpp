#include "terminal/charts/chart/bar_shapes.h"

#include <gmock/gmock.h>

namespace terminal {
namespace {

TEST(BarShapes, ABarThatClosesAtItsOpenGoesOnFromThoseBefore) {
    const auto bar = [](int32_t open, int32_t close) {
        BarRecord record;
        record.open = open;
        record.close = close;
        return record;
    };
    const std::tuple<const char*, Bars, bool> cases[] = {
        {"alone", {bar(10, 10)}, false},
        {"below the close before", {bar(10, 12), bar(11, 11)}, true},
        {"above the close before", {bar(10, 9), bar(11, 11)}, false},
        {"at the close of a fall", {bar(10, 9), bar(9, 9), bar(9, 9)}, true},
        {"at the close of a rise", {bar(8, 9), bar(9, 9)}, false},
        {"behind one that opened lower", {bar(9, 12), bar(10, 10), bar(10, 10)}, true},
    };
    for (const auto& [name, bars, isFalling] : cases)
        EXPECT_EQ(IsFalling(bars, static_cast<int>(bars.size()) - 1), isFalling) << name;
}

}  // namespace
}  // namespace terminal
