#include "terminal/charts/formulas/bands.h"

#include <algorithm>

#include "terminal/charts/formulas/windows.h"

namespace terminal {
namespace {

void BeginSlots(IndicatorResult& result, std::initializer_list<int> slots, int firstRow) {
    for (const int slot : slots) result.firstRows[slot] = std::min(firstRow, result.Count());
}

void AverageCloses(const Bars& bars, int length, int firstRow, IndicatorResult& result, int target) {
    if (length < 1) return;
    const WindowSums closes = SumsOfCloses(bars);
    FillSlot(result, target, firstRow, [&](int row) { return closes.Last(row, length) / length; });
}

// How far the bounds of a band lie from the average closes in a slot. Each close is measured against the
// average of its own bar, so the bounds begin a window later than the averages.
class BoundDistance {
public:
    BoundDistance(const Bars& bars, int length, const IndicatorResult& result, int averages)
        : length_(length), squares_(result.Count(), [&](int row) {
              const int64_t distance = bars[row].close - result.rows[row][averages];
              return result.HasValue(row, averages) ? distance * distance : 0;
          }) {}

    int FirstRow() const { return 2 * length_ - 2; }

    double At(int row) const {
        constexpr double kDeviations = 1.96;
        return std::sqrt(static_cast<double>(squares_.Last(row, length_)) / length_) * kDeviations;
    }

private:
    int length_;
    WindowSums squares_;
};

struct Tower {
    int64_t top = 0;
    int64_t middle = 0;
    int64_t bottom = 0;
};

// Moves the head of a tower, its top in a rise and its bottom in a fall, to the close. A second close in the
// same direction begins a new tower at the old head. Otherwise the tower goes on; its part of the other
// direction, next to the foot, reaches to the close at most.
void MoveHead(int64_t& head, int64_t& middle, int64_t& foot, int64_t previousClose, int64_t close) {
    if (head != middle && head == previousClose) foot = middle = head;
    head = close;
    middle = std::clamp(middle, std::min(foot, head), std::max(foot, head));
}

void AddClose(Tower& tower, int64_t previousClose, int64_t close) {
    if (close > previousClose)
        MoveHead(tower.top, tower.middle, tower.bottom, previousClose, close);
    else if (close < previousClose)
        MoveHead(tower.bottom, tower.middle, tower.top, previousClose, close);
    else
        tower = {close, close, close};
}

}  // namespace

std::optional<IndicatorResult> ComputeMike(const Bars& bars, int length) {
    if (length < 1) return std::nullopt;
    IndicatorResult result(bars.size());
    const WindowSums typicalPrices(result.Count(), [&](int row) { return TypicalPrice(bars[row]); });
    for (int row = length; row < result.Count(); ++row) {
        const int64_t middle = typicalPrices.Last(row - 1, length) / length;
        const auto [high, low] = ExtremesOf(bars, row - 1, length);
        result.rows[row] = {2 * middle - low,    2 * middle - high, high + middle - low,
                            middle + low - high, 2 * high - low,    2 * low - high};
    }
    BeginSlots(result, {0, 1, 2, 3, 4, 5}, length);
    return result;
}

std::optional<IndicatorResult> ComputeBoll(const Bars& bars, int length) {
    if (length < 2) return std::nullopt;
    IndicatorResult result(bars.size());
    AverageCloses(bars, length, length - 1, result, 0);
    const BoundDistance distance(bars, length, result, 0);
    for (int row = distance.FirstRow(); row < result.Count(); ++row) {
        IndicatorRow& slots = result.rows[row];
        const int64_t width = WithoutFraction(distance.At(row));
        slots[1] = slots[0] + width;
        slots[2] = slots[0] - width;
    }
    BeginSlots(result, {1, 2}, distance.FirstRow());
    return result;
}

IndicatorResult ComputeBb(const Bars& bars, int averageLength) {
    constexpr int kBandLength = 20;
    IndicatorResult result(bars.size());
    AverageCloses(bars, kBandLength, kBandLength - 1, result, 2);
    const BoundDistance distance(bars, kBandLength, result, 2);
    for (int row = distance.FirstRow(); row < result.Count(); ++row) {
        IndicatorRow& slots = result.rows[row];
        const double width = distance.At(row);
        slots[3] = WithoutFraction(slots[2] + width);
        slots[4] = WithoutFraction(slots[2] - width);
        const int64_t height = slots[3] - slots[4];
        if (height != 0) slots[0] = (bars[row].close - slots[4]) * kHundredPercent / height;
    }
    BeginSlots(result, {0, 3, 4}, distance.FirstRow());
    AverageSlot(result, 0, 1, averageLength, averageLength);
    return result;
}

IndicatorResult ComputeTow(const Bars& bars, int averageLength) {
    IndicatorResult result(bars.size());
    AverageCloses(bars, averageLength, averageLength, result, 0);
    Tower tower;
    for (int row = 0; row < result.Count(); ++row) {
        const int64_t close = bars[row].close;
        AddClose(tower, row > 0 ? bars[row - 1].close : close, close);
        result.rows[row] = {result.rows[row][0], tower.top, tower.middle, tower.bottom};
    }
    BeginSlots(result, {1, 2, 3}, 0);
    return result;
}

}  // namespace terminal
