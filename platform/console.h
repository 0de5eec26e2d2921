// The standard output.
#pragma once

#include <unistd.h>

#include <cstdio>

#include "common/text.h"

namespace platform {

// Not a file or a pipe: a line can be written over.
inline bool IsConsoleTerminal() { return isatty(STDOUT_FILENO) == 1; }

// GBK text, at once.
inline void Print(std::string_view text) {
    std::fputs(common::ToUtf8(text).c_str(), stdout);
    std::fflush(stdout);
}

}  // namespace platform
