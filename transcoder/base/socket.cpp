/*
 * Turns the platform's results into the plain bools, counts and -1 that callers get. MStreamSocket
 * owns at most one handle: CreateSocket and CloseSocket give up the old one first, and Attach does
 * when it gets another. The transport decides only how a host is looked up; the socket is a stream
 * either way. The select functions all end in SocketSelectAll, and the checks of one socket poll
 * through it with no waiting time.
 */
#include "transcoder/base/socket.h"

#include <algorithm>

#include "platform/threads.h"

namespace transcoder {

namespace {

constexpr int kReceiveBufferBytes = 16384;
constexpr int kRetryMillis = 50;
constexpr size_t kSocketSetSize = 64;

int CountOrError(common::Result result) { return common::Failed(result) ? kSocketError : result; }

// Clears the top bit of a failure: 0x8000006F comes out as 0x6F.
int BareError(common::Result result) { return common::Failed(result) ? result & 0x7FFFFFFF : 0; }

}  // namespace

bool MStreamSocket::CreateSocket() {
    CloseSocket();
    const common::Result created = platform::CreateSocket(platform::SocketKind::kStream);
    if (common::Failed(created)) return false;
    socket_ = created;
    platform::SetReceiveBuffer(socket_, kReceiveBufferBytes);
    return true;
}

bool MStreamSocket::Attach(SocketHandle socket) {
    // Adopting the handle already held must not close it. With kNoSocket, Attach just closes the
    // current one and gives false.
    if (socket != socket_) CloseSocket();
    socket_ = socket;
    return !common::Failed(platform::GetPeerAddress(socket, peerAddress_)) &&
           !common::Failed(platform::GetLocalAddress(socket, localAddress_));
}

bool MStreamSocket::Connect(const MString& host, uint16_t port) {
    if (socket_ == kNoSocket && !CreateSocket()) return false;
    // Writes the peer address only on success, so after an unknown host the old one stands.
    if (!ResolveSocketAddress(host.GetBuffer(), &peerAddress_, transport_)) return false;
    peerAddress_.port = port;
    if (!common::Failed(platform::Connect(socket_, peerAddress_))) return true;
    CloseSocket();
    return false;
}

int MStreamSocket::CloseSocket() {
    if (socket_ != kNoSocket) platform::CloseSocket(socket_);
    // Makes a second close harmless: the system may have given the same number to another socket
    // by then.
    socket_ = kNoSocket;
    localAddress_ = {};
    peerAddress_ = {};
    return 1;
}

int MStreamSocket::Receive(char* buffer, int size) { return SocketRecv(socket_, buffer, size); }

int MStreamSocket::Send(const void* data, int length, int retries) {
    int sent = 0;
    for (int pass = 0; pass <= retries && sent < length; ++pass) {
        // Calls platform::Send rather than SocketSend, which would turn kWouldBlock into the same
        // -1 as a real failure.
        const common::Result moved = platform::Send(socket_, common::BytesOf(data, length).subspan(sent));
        if (!common::Failed(moved)) {
            sent += moved;
        } else if (moved == platform::kWouldBlock && retries > 0) {
            // A pass that is blocked counts as a try and sleeps even when it is the last: with 2
            // retries a full socket costs three sleeps, 150 ms, and gives 0. Without retries it is
            // an error at once.
            platform::SleepReal(kRetryMillis);
        } else {
            // Also drops the count of what earlier passes have sent.
            return kSocketError;
        }
    }
    return sent;
}

void FdSetZero(MSocketSet* set) { set->clear(); }

void FdSetAdd(SocketHandle socket, MSocketSet* set) {
    // A socket added twice takes two of the places.
    if (socket != kNoSocket && set->size() < kSocketSetSize) set->push_back(socket);
}

bool FdIsSet(SocketHandle socket, const MSocketSet* set) {
    return socket != kNoSocket && std::ranges::find(*set, socket) != set->end();
}

int SocketSelect(int, MSocketSet* read, MSocketSet* write, MSocketSet* exception, int seconds) {
    return SocketSelectAll(read, write, exception, seconds);
}

int SocketSelectAll(MSocketSet* read, MSocketSet* write, MSocketSet* exception, int seconds) {
    const common::Result ready = platform::SelectSockets(read, write, exception, seconds * 1000);
    // Tested first, so that a stop request reads as nothing ready and not as an error.
    return ready == platform::kInterrupted ? 0 : CountOrError(ready);
}

bool SocketHasError(SocketHandle socket) {
    MSocketSet set{socket};
    // Both 1, an exceptional state, and -1, a handle that can't be waited for, count as an error.
    return socket == kNoSocket || SocketSelectAll(nullptr, nullptr, &set, 0) != 0;
}

bool SocketSelectRead(SocketHandle socket) {
    MSocketSet set{socket};
    // An idle socket gives 0, which is true here; only -1 is false.
    return socket != kNoSocket && SocketSelectAll(&set, nullptr, nullptr, 0) != kSocketError;
}

bool SocketSelectWrite(SocketHandle socket) {
    MSocketSet set{socket};
    return socket != kNoSocket && SocketSelectAll(nullptr, &set, nullptr, 0) != kSocketError;
}

int SocketSetBlocking(SocketHandle socket) { return BareError(platform::SetBlocking(socket, true)); }

int SocketSetNonBlocking(SocketHandle socket) { return BareError(platform::SetBlocking(socket, false)); }

int SocketSend(SocketHandle socket, const void* data, int length) {
    return CountOrError(platform::Send(socket, common::BytesOf(data, length)));
}

int SocketRecv(SocketHandle socket, void* buffer, int size) {
    return CountOrError(platform::Receive(socket, common::MutableBytesOf(buffer, size)));
}

bool ResolveSocketAddress(const char* host, SocketAddress* address, Transport transport) {
    const uint32_t found =
        transport == Transport::kTcp ? platform::ResolveHost(host) : platform::ParseAddress(host);
    if (found == platform::kNoAddress) return false;
    // The port stays as it was; Connect sets it afterwards.
    address->address = found;
    return true;
}

}  // namespace transcoder
