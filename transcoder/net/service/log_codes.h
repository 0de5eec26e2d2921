// The service's lines in the log that may come often; see WriteLogLimited. Whatever strangers can cause at
// will shares one code, so that they can't push the others out.
#pragma once

#include <cstdint>
#include <string_view>

#include "transcoder/base/log.h"

namespace transcoder {

constexpr uint32_t kOverflowCode = 0xB1000006;
constexpr uint32_t kPortFullCode = 0xB1000008;
constexpr uint32_t kStrangerCode = 0xB1000009;
constexpr uint32_t kNotReadyCode = 0xB100000A;
constexpr uint32_t kMissingCode = 0xB100000B;
constexpr uint32_t kBadRequestCode = 0xB100000C;

// About a connection. Of terminals that are logged in each line counts.
inline void LogConnection(bool isLoggedIn, int type, std::string_view text) {
    if (isLoggedIn)
        WriteLog(type, text);
    else
        WriteLogLimited(type, kStrangerCode, text);
}

}  // namespace transcoder
