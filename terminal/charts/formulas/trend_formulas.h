// The indicators that follow a trend. Lengths and periods count bars. Those that average one of their lines
// take a length below 1 as no average.
#pragma once

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

// The fast average less the slow one, the signal line that averages it, and their difference; then both
// averages.
std::optional<IndicatorResult> ComputeMacd(const Bars& bars, int fast, int slow, int signal);

// +DI, -DI, ADX and ADXR.
std::optional<IndicatorResult> ComputeDmi(const Bars& bars, int period);

// The selection index, its average, then +DI, -DI, ADX and ADXR with 100 % as 1000. Without an average its
// slot holds the smoothed true range.
std::optional<IndicatorResult> ComputeCsi(const Bars& bars, int period, int average);

// The fast average less the slow one, and the average of that.
std::optional<IndicatorResult> ComputeDma(const Bars& bars, int fast, int slow);

// An exponential average for each period.
std::optional<IndicatorResult> ComputeExpma(const Bars& bars, int first, int second);

// The close averaged three times, and the average of that.
std::optional<IndicatorResult> ComputeTrix(const Bars& bars, int period, int average);

// The mean of four averages, then these.
std::optional<IndicatorResult> ComputeBbi(const Bars& bars, int first, int second, int third, int fourth);

// How far the close moved in each of two lengths, each move followed by its average. The second length may be
// below 1, and then has no values.
std::optional<IndicatorResult> ComputeMom(const Bars& bars, int first, int second, int firstAverage,
                                          int secondAverage);

// The stop of each bar, and in one row more that of the bar to come. That row is 0 when the last bar broke
// its stop, since the bar to come then sets its own.
std::optional<IndicatorResult> ComputeSar(const Bars& bars, int length);

// The range of the last bars by the way that the close went in them, and its average. A length that the
// series doesn't exceed gives no values.
std::optional<IndicatorResult> ComputeVhf(const Bars& bars, int length, int average);

}  // namespace terminal
