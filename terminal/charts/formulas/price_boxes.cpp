#include "terminal/charts/formulas/price_boxes.h"

#include <algorithm>
#include <functional>

namespace terminal {
namespace {

// Oldest first.
using LastEnds = std::array<int64_t, 4>;

bool OnlyRisesOrFalls(const LastEnds& ends) {
    return std::ranges::adjacent_find(ends, std::greater_equal()) == ends.end() ||
           std::ranges::adjacent_find(ends, std::less_equal()) == ends.end();
}

void Push(LastEnds& ends, int64_t end) {
    std::ranges::rotate(ends, ends.begin() + 1);
    ends.back() = end;
}

}  // namespace

std::vector<PriceBox> ComputeTbl(const Bars& bars) {
    std::vector<PriceBox> boxes;
    LastEnds ends{};
    size_t row = 0;
    while (row < bars.size() && (row < ends.size() || !OnlyRisesOrFalls(ends))) Push(ends, bars[row++].close);

    PriceBox box{ends.front(), ends.back()};
    for (; row < bars.size(); ++row) {
        const int64_t close = bars[row].close;
        const bool isRising = box.end > box.start;
        const auto [lowest, highest] = std::ranges::minmax(ends);
        const bool goesOn = isRising ? close > box.end : close < box.end;
        const bool turns = isRising ? close < lowest : close > highest;
        if (!goesOn && !turns) continue;
        box = {goesOn ? box.end : box.start, close};
        boxes.push_back(box);
        Push(ends, close);
    }
    return boxes;
}

}  // namespace terminal
