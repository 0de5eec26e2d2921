#include "terminal/core/service/spx_conn.h"

#include <cerrno>
#include <utility>

namespace terminal {

using platform::Deadline;
using platform::Failed;
using platform::Result;

namespace {

constexpr int kAtOnceMillis = 5;
constexpr int kScreenWaitMillis = 5;

}  // namespace

bool KSpxConn::Begin(const platform::IpxAddress& address) {
    Close();
    const Result created = platform::CreateSocket(platform::SocketKind::kStream);
    if (Failed(created)) return false;
    socket_ = created;
    platform::SetBlocking(socket_, false);
    platform::SetNoDelay(socket_);
    const Result result = platform::Connect(socket_, platform::CarrierAddress(address), 0);
    if (Failed(result) && result != platform::kTimedOut) Close();
    return IsOpen();
}

Result KSpxConn::AwaitPeer(const Deadline& end) {
    platform::SocketWait wait{.socket = socket_, .write = true};
    const Result ready = Await(wait, end);
    return wait.failed ? platform::kNotOpen : ready;
}

void KSpxConn::Close() {
    if (IsOpen()) platform::CloseSocket(std::exchange(socket_, platform::kNoSocket));
}

bool KSpxConn::Send(common::Bytes data) { return platform::Send(socket_, data) == std::ssize(data); }

Result KSpxConn::Receive(common::MutableBytes buffer, const Deadline& end) {
    for (;;) {
        const Result received = platform::Receive(socket_, buffer);
        if (received == 0) return platform::kNotOpen;
        // The system has given the peer up, which is no wait that ended.
        if (received == platform::kTimedOut) return platform::SystemError(ECONNRESET);
        if (received != platform::kWouldBlock) return received;
        platform::SocketWait wait{.socket = socket_, .read = true};
        if (const Result ready = Await(wait, end); Failed(ready)) return ready;
    }
}

Result KSpxConn::Await(platform::SocketWait& wait, const Deadline& end) {
    for (int atOnce = kAtOnceMillis;; atOnce = 0) {
        const Result ready = platform::WaitForSockets({&wait, 1}, std::min(atOnce, end.MillisLeft()));
        if (ready != 0) return ready;
        if (end.HasCome()) return platform::kTimedOut;
        screen_.Wait(std::min(kScreenWaitMillis, end.MillisLeft()));
    }
}

}  // namespace terminal
