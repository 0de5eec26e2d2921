// The oscillators: how far the closes have run within the last bars' range, or from their own average.
// Parameters are in the order in which the user edits them.
#pragma once

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

// A line for each period; the first one has to be the shorter.
std::optional<IndicatorResult> ComputeRsi(const Bars& bars, int fast, int slow);

// A line for each period. One below 1 leaves its line empty.
std::optional<IndicatorResult> ComputeWr(const Bars& bars, int first, int second, int third);

// K, D, J.
std::optional<IndicatorResult> ComputeKdj(const Bars& bars, int period);

// %K, its average %D, and the line that %K smooths.
std::optional<IndicatorResult> ComputeSkd(const Bars& bars, int period, int average);

// %L, %W, %R. In mode 1 %R runs ahead of %W, else ahead of %L.
std::optional<IndicatorResult> ComputeLwr(const Bars& bars, int period, int mode);

std::optional<IndicatorResult> ComputeCci(const Bars& bars, int period);

std::optional<IndicatorResult> ComputeRoc(const Bars& bars, int period);

// The line of the first period, its average, then the lines of the other two, which need no full window. A
// period below 1 leaves those empty.
std::optional<IndicatorResult> ComputeBias(const Bars& bars, int first, int second, int third, int average);

// The line, its average, and 1 for each bar that rose.
std::optional<IndicatorResult> ComputePsy(const Bars& bars, int period, int average);

// The line and its average.
std::optional<IndicatorResult> ComputeZelv(const Bars& bars, int smoothing, int average);

}  // namespace terminal
