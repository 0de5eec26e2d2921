// The environment variables of the system's programs and drivers.
#pragma once

namespace common {

// The time of a made trading day, for all programs of it: "YYYYMMDDHHMMSS@TICK*PACE" says that it was this
// wall time when the machine's monotonic clock read TICK milliseconds, and how many times faster than real
// time it runs since.
constexpr const char* kClockVariable = "MDX_CLOCK";

// When it is set, windows stand beside each other: the terminal's picture at the right edge of the screen,
// dialogs at the left one. With the value "right" dialogs stand at the right one too.
constexpr const char* kSideBySideVariable = "MDX_SIDE_BY_SIDE";

// What a program that was started again after a crash tells the operator, in UTF-8.
constexpr const char* kCrashNoticeVariable = "MDX_CRASH_NOTICE";

}  // namespace common
