#include "terminal/charts/formulas/breadth_formulas.h"

#include "terminal/charts/formulas/windows.h"

namespace terminal {

namespace {

int64_t Surplus(const BarRecord& bar) { return int64_t{bar.rising} - bar.falling; }

// Since the close before.
int64_t ChangeOf(const Bars& bars, size_t row) {
    const int64_t before = bars[row - 1].close;
    return before == 0 ? 0 : (bars[row].close - before) * kHundredPercent / before;
}

}  // namespace

std::optional<IndicatorResult> ComputeAdl(const Bars& bars, int averageLength) {
    if (averageLength < 1) return {};
    IndicatorResult result(bars.size());
    int64_t total = 0;
    FillSlot(result, 0, 0, [&](int row) { return total += Surplus(bars[row]) * 1000; });
    AverageSlot(result, 0, 1, averageLength, averageLength - 1);
    return result;
}

std::optional<IndicatorResult> ComputeCa(const Bars& bars, int averageLength) {
    if (averageLength < 1) return {};
    IndicatorResult result(bars.size());
    double fast = 0;
    double slow = 0;
    FillSlot(result, 3, 0, [&](int row) {
        fast += (Surplus(bars[row]) - fast) * 10 / 100;
        slow += (Surplus(bars[row]) - slow) * 5 / 100;
        return WithoutFraction(1000 * (fast - slow));
    });
    int64_t total = 0;
    FillSlot(result, 0, 0, [&](int row) { return total += result.rows[row][3]; });
    AverageSlot(result, 0, 1, averageLength, averageLength - 1);
    FillSlot(result, 2, 0, [&](int row) { return (result.rows[row][0] - result.rows[row][1]) * 2; });
    return result;
}

std::optional<IndicatorResult> ComputeRad(const Bars& bars, const Bars& indexBars, int averageLength) {
    if (averageLength < 1) return {};
    IndicatorResult result(bars.size());
    size_t indexRow = 1;
    FillSlot(result, 0, 1, [&](int row) {
        const int64_t before = result.rows[row - 1][0];
        while (indexRow < indexBars.size() && indexBars[indexRow].date < bars[row].date) ++indexRow;
        if (indexRow >= indexBars.size() || indexBars[indexRow].date != bars[row].date) return before;
        const int64_t lead = ChangeOf(bars, row) - ChangeOf(indexBars, indexRow++);
        return before + lead * 2;
    });
    AverageSlot(result, 0, 1, averageLength, averageLength);
    return result;
}

}  // namespace terminal
