// The result of every operation that can fail: 1, a count or a position on success, else a negative code.
// A code of the system's own failures has bits 31 and 29 set, a failed system call bit 31 alone
// (platform/errors.h).
#pragma once

#include <cstdint>

namespace common {

using Result = int32_t;

constexpr Result kSuccess = 1;

// A code as tables and documents write it, for example Failure(0xA0000046).
constexpr Result Failure(uint32_t code) { return static_cast<Result>(code); }
constexpr bool Failed(Result result) { return result < 0; }

}  // namespace common
