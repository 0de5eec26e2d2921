#include "platform/ready_set.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <array>

namespace platform {

Result ReadySet::Open() {
    Close();
    set_ = epoll_create1(EPOLL_CLOEXEC);
    wake_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (set_ >= 0 && wake_ >= 0) return kSuccess;
    const Result error = LastError();
    Close();
    return error;
}

void ReadySet::Close() {
    for (int* handle : {&set_, &wake_}) {
        if (*handle >= 0) close(*handle);
        *handle = kNoSocket;
    }
}

Result ReadySet::Control(int operation, SocketHandle socket, uint64_t key, bool read, bool write) {
    epoll_event event{};
    event.events = (read ? EPOLLIN : 0u) | (write ? EPOLLOUT : 0u);
    event.data.u64 = key;
    return epoll_ctl(set_, operation, socket, &event) < 0 ? LastError() : kSuccess;
}

Result ReadySet::Add(SocketHandle socket, uint64_t key, bool read, bool write) {
    return Control(EPOLL_CTL_ADD, socket, key, read, write);
}

Result ReadySet::Change(SocketHandle socket, uint64_t key, bool read, bool write) {
    return Control(EPOLL_CTL_MOD, socket, key, read, write);
}

Result ReadySet::Remove(SocketHandle socket) { return Control(EPOLL_CTL_DEL, socket, 0, false, false); }

Result ReadySet::TakeReady(std::span<ReadySocket> ready) {
    std::array<epoll_event, 64> events;
    const int count =
        epoll_wait(set_, events.data(), static_cast<int>(std::min(ready.size(), events.size())), 0);
    if (count < 0) return LastError();
    for (int i = 0; i < count; ++i) {
        const uint32_t came = events[i].events;
        ready[i] = {events[i].data.u64, (came & (EPOLLIN | EPOLLHUP | EPOLLERR)) != 0,
                    (came & EPOLLOUT) != 0};
    }
    return count;
}

Result ReadySet::Wait(std::span<ReadySocket> ready, int millis) {
    if (const Result count = TakeReady(ready); count != 0) return count;
    // The set itself is readable while one of its sockets is ready.
    SocketWait waits[] = {{.socket = set_, .read = true}, {.socket = wake_, .read = true}};
    if (const Result woken = WaitForSockets(waits, millis); Failed(woken)) return woken;
    eventfd_t wakes;
    if (waits[1].canRead) eventfd_read(wake_, &wakes);
    return TakeReady(ready);
}

void ReadySet::Wake() { eventfd_write(wake_, 1); }

}  // namespace platform
