// Failures of system calls: errno with bit 31 set. Made and described here and nowhere else; compare by name,
// never by number.
#pragma once

#include <cerrno>
#include <string>

#include "common/result.h"

namespace platform {

using common::Failed;
using common::kSuccess;
using common::Result;

constexpr Result SystemError(int number) {
    return common::Failure(0x80000000u | static_cast<uint32_t>(number));
}
// The calling thread's last failure.
Result LastError();

constexpr Result kNotFound = SystemError(ENOENT);
constexpr Result kExists = SystemError(EEXIST);
constexpr Result kNotOpen = SystemError(EBADF);
constexpr Result kAccessDenied = SystemError(EACCES);
constexpr Result kBadArgument = SystemError(EINVAL);
constexpr Result kWouldBlock = SystemError(EAGAIN);
constexpr Result kTimedOut = SystemError(ETIMEDOUT);
// The file ends before the record does.
constexpr Result kIncomplete = SystemError(ENODATA);
// The wait was ended by the thread's stop request.
constexpr Result kInterrupted = SystemError(ECANCELED);

// The system's text for a failure, or an empty one when it has none. Bit 31 does not matter.
std::string ErrorText(Result error);

}  // namespace platform
