// The program L2MDX from its start to its end. Its working folder holds its settings and gets its logs.
#pragma once

#include <span>

#include "platform/libraries.h"

namespace transcoder {

class CMainApp {
public:
    // The arguments are without the program's own name. Returns the exit code when the operator or a signal
    // has ended it.
    int InitInstance(std::span<const char* const> arguments);

private:
    platform::Library s_hHttpLibrary;
};

}  // namespace transcoder
