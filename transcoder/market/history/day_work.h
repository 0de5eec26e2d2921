// The work of a market at its close, step by step: the day joins the history, is reported and backed up. A
// step that fails is logged and the others go on; the day is marked as done when nothing is left of it.
#pragma once

#include <atomic>

#include "transcoder/market/files/realtime_writer.h"
#include "transcoder/market/history/closed_market.h"
#include "transcoder/market/history/line_writers.h"

namespace transcoder {

// The operator may change them at any time.
struct DayWorkSwitches {
    // Day lines, CDPTBP, report and backup.
    std::atomic<bool> ENABLE_DAY;
    // Minute lines.
    std::atomic<bool> ENABLE_MIN;
};

class DayWork {
public:
    DayWork(const DayWorkSwitches& switches, RealtimeWriter& writer) : switches_(switches), writer_(writer) {}

    // False when another try may do better, and after a stop request, which ends it early. A few lines that
    // fail in two tries in a row, while all else is written, are named in the log and given up: nobody may
    // write their files.
    bool Do(const ClosedMarket& market);
    // What the latest try has not written, for the operator.
    std::string FailuresText() const;

private:
    struct Failures {
        // The trading date.
        int date = 0;
        std::vector<std::string> steps{};
        // And the steps that couldn't read all that they needed.
        FailedLines lines{};
    };

    template <class Step>
    bool Run(const ClosedMarket& market, const char* text, Step step);
    bool WriteQuotes(const ClosedMarket& market);
    bool WriteAverages(const ClosedMarket& market);
    void WriteDay(const ClosedMarket& market);
    bool IsLeftAtFewLines(const Failures& before) const;

    const DayWorkSwitches& switches_;
    RealtimeWriter& writer_;
    Failures failures_;
};

// Whether the trading date is marked as done, and the line of the first security has it.
bool HasTodayDayLine(const ClosedMarket& market);

}  // namespace transcoder
