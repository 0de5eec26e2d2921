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

    void Add(int64_t price, double volume) {
        if (height_ == 0 || price < distribution_.lowest || price > distribution_.highest) return;
        const auto step = static_cast<size_t>(static_cast<double>(price - distribution_.lowest) / height_);
        double& sum = distribution_.volumes[std::min(step, distribution_.volumes.size() - 1)];
        sum += volume;
        distribution_.largestVolume = std::max(distribution_.largestVolume, sum);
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
    for (const BarRecord& bar : bars) steps.Add(WeightedPrice(bar), static_cast<double>(bar.volume));
    return steps.Take();
}

PriceDistribution ComputePriceVolumeProfile(std::span<const BarRecord> shown,
                                            std::span<const BarRecord> traded) {
    constexpr int kSteps = 105;
    Extremes prices;
    for (const BarRecord& bar : shown) {
        Extend(prices, bar.high);
        Extend(prices, bar.low);
        for (const double average : bar.priceAverages) Extend(prices, static_cast<int64_t>(average));
    }
    VolumeSteps steps(prices, kSteps);
    const int grid = PriceGrid(prices);
    for (const BarRecord& bar : traded) {
        // A damaged bar can reach over billions of prices: it counts at so many of them.
        constexpr int64_t kMostPoints = 10'000;
        const int64_t height = int64_t{bar.high} - bar.low;
        const int64_t step = std::max<int64_t>(grid, height / kMostPoints);
        const int64_t points = height / step + 1;
        for (int64_t price = bar.low; price <= bar.high; price += step)
            steps.Add(price, static_cast<double>(bar.volume) / points);
    }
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
