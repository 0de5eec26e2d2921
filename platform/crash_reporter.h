// What happens when the program crashes, be it by a fault or by an abort such as that of an escaped
// exception: crashdump/<program>_<YYYYMMDDHHMMSS>.rpt is written beside the program file, a notice goes to
// the standard error output, and the process dies by its signal, so that the kernel can write a core file.
// Failures on the way are silent, and none keeps the process alive for more than a few seconds.
#pragma once

#include <optional>
#include <string>

#include "platform/signal_stack.h"

namespace platform {

// One for the program, made early in main: a restart gets the working folder and the environment as they are
// then. Its end puts the former handlers back.
class CrashReporter {
public:
    CrashReporter();
    ~CrashReporter();
    CrashReporter(const CrashReporter&) = delete;
    CrashReporter& operator=(const CrashReporter&) = delete;

private:
    SignalStack signalStack_;
};

// What is to follow a crash, once the process is gone and its ports are free; at first nothing. For the
// message box the program file is started with a CrashNotice, for the restart with its arguments.
void ArmCrashReporter(bool messageBox, bool restart);

// The first thing that main asks. With a text, this process was started only to show it, and then ends.
std::optional<std::string> CrashNotice();

}  // namespace platform
