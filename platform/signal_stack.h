// While one lives, its thread has a second stack for signal handlers, so that the crash reporter can still
// run when the first has overflowed. Every thread that platform/threads starts has one; it takes memory only
// when it is used.
#pragma once

#include <csignal>

namespace platform {

class SignalStack {
public:
    // Without memory the thread stays as it is.
    SignalStack();
    // On the same thread.
    ~SignalStack();
    SignalStack(const SignalStack&) = delete;
    SignalStack& operator=(const SignalStack&) = delete;

private:
    void* const memory_;
    stack_t before_{};
};

}  // namespace platform
