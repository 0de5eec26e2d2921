// The work of a market at its close, step by step: the day joins the history, is reported and backed up. A
// step that fails is logged and the others go on; only a work without any failure marks the day as done.
#pragma once

#include <atomic>

#include "transcoder/market/history/closed_market.h"
#include "transcoder/market/weighted_averages.h"

namespace transcoder {

// The operator may change them at any time.
struct DayWorkSwitches {
    // Day lines, CDPTBP, report and backup.
    std::atomic<bool> ENABLE_DAY;
    // Minute lines.
    std::atomic<bool> ENABLE_MIN;
};

// False when it ended early: on a stop request, or because the history wave could not be written.
bool DoDayWork(const ClosedMarket& market, const DayWorkSwitches& switches, WeightedAverages& averages);

// Whether the trading date is marked as done, and the line of the first security has it.
bool HasTodayDayLine(const ClosedMarket& market);

}  // namespace transcoder
