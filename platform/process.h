// The running program, as the system knows it.
#pragma once

#include <unistd.h>

#include "platform/errors.h"

namespace platform {

inline int ProcessId() { return getpid(); }

// Keeps all its threads, also those that start later, on the lowest processor that it may use.
Result BindToOneProcessor();

}  // namespace platform
