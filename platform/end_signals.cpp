#include "platform/end_signals.h"

#include <poll.h>
#include <sys/eventfd.h>

#include <atomic>
#include <cerrno>
#include <system_error>

namespace platform {
namespace {

// Never closed: another thread may still be inside the handler.
std::atomic<int> handle = -1;

void NoteSignal(int) {
    const int error = errno;
    eventfd_write(handle, 1);
    errno = error;
}

}  // namespace

EndSignals::EndSignals() {
    if (handle < 0) handle = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (handle < 0) throw std::system_error(errno, std::generic_category(), "eventfd");
    eventfd_t earlier;
    eventfd_read(handle, &earlier);

    struct sigaction action {};
    action.sa_handler = NoteSignal;
    action.sa_flags = SA_RESTART;
    for (size_t i = 0; i < kSignals.size(); ++i) sigaction(kSignals[i], &action, &before_[i]);
}

EndSignals::~EndSignals() {
    for (size_t i = 0; i < kSignals.size(); ++i) sigaction(kSignals[i], &before_[i], nullptr);
}

int EndSignals::Handle() const { return handle; }

bool EndSignals::HasCome(int millis) const {
    pollfd polled{handle, POLLIN, 0};
    return poll(&polled, 1, millis) > 0;
}

}  // namespace platform
