// A made day from end to end: the player writes the exchanges' files by a clock that the transcoder and the
// terminal share. Without windows the run ends behind the close; with them, when one is closed. SIGINT and
// SIGTERM end it at any time: the player first, then the terminal, the transcoder and the relay server.
#pragma once

#include "sample/play/run_options.h"

namespace sample {

// The exit code of a run without windows that was ended before its close, as shells tell a Ctrl-C.
constexpr int kExitInterrupted = 130;

// The program's exit code. What fails before anything runs is thrown.
int RunDay(const RunOptions& options);

}  // namespace sample
