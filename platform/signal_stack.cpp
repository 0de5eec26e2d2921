#include "platform/signal_stack.h"

#include <sys/mman.h>

namespace platform {
namespace {

constexpr size_t kStackBytes = 256 << 10;
// On both sides: the system likes to put this stack right below the one that overflows.
constexpr size_t kGuardBytes = 64 << 10;
constexpr size_t kMappedBytes = kStackBytes + 2 * kGuardBytes;

}  // namespace

SignalStack::SignalStack()
    : memory_(mmap(nullptr, kMappedBytes, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK, -1, 0)) {
    sigaltstack(nullptr, &before_);
    if (memory_ == MAP_FAILED) return;
    const stack_t stack{static_cast<char*>(memory_) + kGuardBytes, 0, kStackBytes};
    if (mprotect(stack.ss_sp, stack.ss_size, PROT_READ | PROT_WRITE) == 0) sigaltstack(&stack, nullptr);
}

SignalStack::~SignalStack() {
    if (memory_ != MAP_FAILED && sigaltstack(&before_, nullptr) == 0) munmap(memory_, kMappedBytes);
}

}  // namespace platform
