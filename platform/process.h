// The running program, as the system knows it.
#pragma once

#include <unistd.h>

namespace platform {

inline int ProcessId() { return getpid(); }

}  // namespace platform
