// The standard output.
#pragma once

#include <cstdio>

#include "common/text.h"

namespace platform {

// GBK text, at once.
inline void Print(std::string_view text) {
    std::fputs(common::ToUtf8(text).c_str(), stdout);
    std::fflush(stdout);
}

}  // namespace platform
