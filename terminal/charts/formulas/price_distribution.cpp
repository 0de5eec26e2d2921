#include "terminal/charts/formulas/price_distribution.h"

#include <algorithm>

#include "terminal/charts/formulas/windows.h"

namespace terminal {
namespace {

// 0 stands for no price.
void Extend(Extremes& prices, int64_t price) {
    if (price == 0) return;
    prices.high = std::max(prices.high, price);
    prices.low = prices.low == 0 ? price : std::min(prices.low, price);
}

// Fills a distribution. What was traded beyond its prices doesn't count.
class VolumeSteps {
public:
    VolumeSteps(const Extremes& prices, int count)
        : distribution_{prices.high, prices.low, std::vector<double>(count)},
          height_(static_cast<float>(prices.high - prices.low) / count) {}

    // The volume is spread evenly over so many prices, from the first on and that far apart.
    void Add(double volume, int64_t firstPrice, int64_t count = 1, int grid = 1) {
        if (height_ == 0) return;
        const auto first = static_cast<double>(firstPrice - distribution_.lowest);
        const auto countBelow = [&](double height) {
            return std::clamp(std::ceil((height - first) / grid), 0.0, static_cast<double>(count));
        };
        const auto top = static_cast<double>(distribution_.highest - distribution_.lowest);
        double before = countBelow(0);
        double end = 0;
        for (double& sum : distribution_.volumes) {
            end += height_;
            const bool isLast = &sum == &distribution_.volumes.back();
            const double below = countBelow(isLast ? top + 1 : end);
            sum += volume * (below - before) / static_cast<double>(count);
            distribution_.largestVolume = std::max(distribution_.largestVolume, sum);
            before = below;
        }
    }

    PriceDistribution Take() { return std::move(distribution_); }

private:
    PriceDistribution distribution_;
    // In single precision, which tells where a price between two steps belongs.
    float height_;
};

// How far apart the prices lie at which a bar counts.
int PriceGrid(const Extremes& prices) {
    const int64_t height = prices.high - prices.low;
    return height < 10000 ? 1 : height < 100000 ? 10 : 100;
}

}  // namespace

PriceDistribution ComputeSsl(std::span<const BarRecord> bars) {
    constexpr int kSteps = 22;
    Extremes prices;
    for (const BarRecord& bar : bars) Extend(prices, WeightedPrice(bar));
    VolumeSteps steps(prices, kSteps);
    for (const BarRecord& bar : bars) steps.Add(static_cast<double>(bar.volume), WeightedPrice(bar));
    return steps.Take();
}

PriceDistribution ComputePriceVolumeProfile(std::span<const BarRecord> shown,
                                            std::span<const BarRecord> traded) {
    constexpr int kSteps = 105;
    Extremes prices;
    for (const BarRecord& bar : shown) {
        Extend(prices, bar.high);
        Extend(prices, bar.low);
        for (const int32_t average : bar.priceAverages) Extend(prices, average);
    }
    VolumeSteps steps(prices, kSteps);
    const int grid = PriceGrid(prices);
    for (const BarRecord& bar : traded)
        if (bar.low <= bar.high)
            steps.Add(static_cast<double>(bar.volume), bar.low, (int64_t{bar.high} - bar.low) / grid + 1,
                      grid);
    return steps.Take();
}

IndicatorResult ComputeWeightedPrices(const Bars& bars) {
    IndicatorResult result(bars.size());
    std::ranges::transform(bars, result.rows.begin(),
                           [](const BarRecord& bar) { return IndicatorRow{WeightedPrice(bar)}; });
    result.firstRows[0] = 0;
    return result;
}

}  // namespace terminal
