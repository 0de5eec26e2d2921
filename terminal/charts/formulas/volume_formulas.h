// Formulas that weigh the moves of the price: by their reach (BRAR, CR, ASI), or by what was traded in them.
// A window or average is so many bars long. Where a formula has nothing to divide by, its line stays as it
// is; that of CR falls to 0.
#pragma once

#include "terminal/charts/formulas/indicator_result.h"

namespace terminal {

// Slots: BR, AR. Both are 200 % at balance.
std::optional<IndicatorResult> ComputeBrar(const Bars& bars, int window);

// Slots: CR, which is 200 % at balance, and its four averages, each longer than the one before.
std::optional<IndicatorResult> ComputeCr(const Bars& bars, int window,
                                         const std::array<int, 4>& averageLengths);

std::optional<IndicatorResult> ComputeVr(const Bars& bars, int window);

// Slots: OBV, its average.
std::optional<IndicatorResult> ComputeObv(const Bars& bars, int averageLength);

std::optional<IndicatorResult> ComputeAsi(const Bars& bars);

// Slots: EMV, its average.
std::optional<IndicatorResult> ComputeEmv(const Bars& bars, int window, int averageLength);

std::optional<IndicatorResult> ComputeWvad(const Bars& bars, int window);

// SHT is the difference of two smoothed lines, RUK its running total. Slots: RUK or SHT, its average, the
// fast line, the slow line.
enum class RukSht { kRuk, kSht };
std::optional<IndicatorResult> ComputeRukSht(const Bars& bars, int averageLength, RukSht kind);

// Slots: CHIU, its average.
std::optional<IndicatorResult> ComputeChiu(const Bars& bars, int window, int averageLength);

// The excess of a bar is how much further its amount lies above the window's mean than its close. Slots: SV,
// which is the smoothed excess, its average, the excess, the average of that.
std::optional<IndicatorResult> ComputeSv(const Bars& bars, int window, int smoothing, int averageLength);

// The volume; a bar of the series' mean volume has 2000.
std::optional<IndicatorResult> ComputeCan(const Bars& bars);

}  // namespace terminal
