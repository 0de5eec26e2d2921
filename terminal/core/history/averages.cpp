#include "terminal/core/history/averages.h"

namespace terminal {
namespace {

constexpr std::array<int, BarRecord::kPriceAverages> kPriceWords = {0, 1, 2, 3, 4, 66, 67, 68};
constexpr std::array<int, BarRecord::kWindowAverages> kWindowWords = {5, 6, 7};

// Tells the sum of each run of so many values, with the place of its last one.
template <class Value, class Take>
void ForEachSum(const std::vector<Value>& values, int length, Take take) {
    if (length <= 0) return;
    Value sum = 0;
    for (int i = 0; i < std::ssize(values); ++i) {
        sum += values[i];
        if (i >= length) sum -= values[i - length];
        if (i >= length - 1) take(i, sum);
    }
}

}  // namespace

double MeasureOf(const BarRecord& bar, VolumeMode mode) {
    if (mode == VolumeMode::kAmount) return bar.amount;
    return static_cast<double>(mode == VolumeMode::kOpenInterest ? bar.openInterest : bar.volume);
}

const common::ParameterBlock& ParametersOf(const common::UserConfig& config, BarPeriod period) {
    return config.parameters.at(static_cast<int>(period) - 1);
}

int PriceAverageLength(const common::ParameterBlock& parameters, int average) {
    return parameters[kPriceWords.at(average)];
}

int WindowAverageLength(const common::ParameterBlock& parameters, int average) {
    return parameters[kWindowWords.at(average)];
}

void FillPriceAverages(Bars& bars, const common::ParameterBlock& parameters) {
    // Each close with all gaps up to it added: a series without gaps.
    std::vector<int64_t> raised;
    int64_t gaps = 0;
    for (BarRecord& bar : bars) {
        gaps += bar.gap;
        raised.push_back(bar.close + gaps);
        bar.priceAverages = {};
    }
    for (int average = 0; average < BarRecord::kPriceAverages; ++average) {
        const int length = PriceAverageLength(parameters, average);
        ForEachSum(raised, length, [&](int last, int64_t sum) {
            const int64_t raise = raised[last] - bars[last].close;
            bars[last].priceAverages[average] = static_cast<int32_t>((sum - raise * length) / length);
        });
    }
}

void FillWindowAverages(Bars& bars, const common::ParameterBlock& parameters, VolumeMode mode) {
    std::vector<double> measures;
    for (BarRecord& bar : bars) {
        measures.push_back(MeasureOf(bar, mode));
        bar.windowAverages = {};
    }
    for (int average = 0; average < BarRecord::kWindowAverages; ++average) {
        const int length = WindowAverageLength(parameters, average);
        ForEachSum(measures, length, [&](int last, double sum) {
            bars[last].windowAverages[average] = static_cast<float>(sum / length);
        });
    }
}

}  // namespace terminal
