// A made day from end to end: the player writes the exchanges' files by a clock that the transcoder and the
// terminal share. Without windows the run ends behind the close; with them, when one is closed. SIGINT and
// SIGTERM end it at any time: the player first, then the terminal, the transcoder and the relay server.
#pragma once

#include "sample/day/made_day.h"
#include "sample/day/run_options.h"

namespace sample {

// The exit code of a run without windows that was ended before its close, as shells tell a Ctrl-C.
constexpr int kExitInterrupted = 130;

// Tells Shenzhen's day to its source driver, as the exchange's data gateway would. The data root is the
// working folder. Failures are thrown.
class DayGateway {
public:
    virtual ~DayGateway() = default;
    // Before any program starts.
    virtual void Begin(const MadeDay& day) = 0;
    // Again and again, with the second of the day that the clock is at.
    virtual void Follow(const MadeDay& day, int second) = 0;
};

// The program's exit code. What fails before anything runs is thrown.
int RunDay(const RunOptions& options, DayGateway& gateway);

}  // namespace sample
