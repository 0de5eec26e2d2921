#include "platform/sockets.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <list>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/clock.h"
#include "platform/libraries.h"
#include "platform/threads.h"

namespace platform {

namespace {

constexpr int kLookupSliceMillis = 50;
// Room for a burst of 10,000 quotes, as far as the system grants it.
constexpr int kDatagramBufferBytes = 4 << 20;

Result Check(int returned) { return returned < 0 ? LastError() : kSuccess; }

sockaddr_in ToSystem(const SocketAddress& address) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_port = htons(address.port);
    result.sin_addr.s_addr = address.address;
    return result;
}

SocketAddress FromSystem(const sockaddr_in& address) {
    return {address.sin_addr.s_addr, ntohs(address.sin_port)};
}

const sockaddr* Generic(const sockaddr_in& address) { return reinterpret_cast<const sockaddr*>(&address); }
sockaddr* Generic(sockaddr_in& address) { return reinterpret_cast<sockaddr*>(&address); }

Result QueryAddress(int (*query)(int, sockaddr*, socklen_t*), SocketHandle socket, SocketAddress& address) {
    sockaddr_in found{};
    socklen_t size = sizeof(found);
    if (query(socket, Generic(found), &size) < 0) return LastError();
    address = FromSystem(found);
    return kSuccess;
}

template <class Value>
Result SetOption(SocketHandle socket, int level, int option, const Value& value) {
    return Check(setsockopt(socket, level, option, &value, sizeof(value)));
}

Result SetTimeout(SocketHandle socket, int option, int millis) {
    return SetOption(socket, SOL_SOCKET, option, timeval{millis / 1000, millis % 1000 * 1000});
}

int GetTimeout(SocketHandle socket, int option) {
    timeval timeout{};
    socklen_t size = sizeof(timeout);
    getsockopt(socket, SOL_SOCKET, option, &timeout, &size);
    const auto millis = static_cast<int>(timeout.tv_sec * 1000 + timeout.tv_usec / 1000);
    return millis == 0 ? kForever : millis;
}

bool IsBlocking(SocketHandle socket) { return (fcntl(socket, F_GETFL) & O_NONBLOCK) == 0; }

int MillisLeft(uint64_t start, int millis) {
    if (millis < 0) return kForever;
    return static_cast<int>(std::max<int64_t>(0, millis - static_cast<int64_t>(TickMillis() - start)));
}

// The last entry is the stop request's. How many of the others are ready, 0 on time-out.
Result Poll(std::span<pollfd> polled, int millis) {
    polled.back() = {StopHandle(), POLLIN, 0};
    const uint64_t start = TickMillis();
    int ready;
    do {
        ready = poll(polled.data(), polled.size(), MillisLeft(start, millis));
    } while (ready < 0 && errno == EINTR);
    if (ready < 0) return LastError();
    if (polled.back().revents == 0) return ready;
    return ready > 1 ? ready - 1 : kInterrupted;
}

Result WaitFor(SocketHandle socket, short event, int millis) {
    std::array<pollfd, 2> polled{{{socket, event, 0}, {}}};
    const Result ready = Poll(polled, millis);
    return ready == 0 ? kTimedOut : ready;
}

// Repeats a step that never blocks. Where it would have to wait, a socket in blocking mode does so here, all
// in all as long as its time-out says.
template <class Step>
Result Transfer(SocketHandle socket, short event, Step step) {
    const uint64_t start = TickMillis();
    for (;;) {
        const ssize_t moved = step();
        if (moved >= 0) return static_cast<Result>(moved);
        if (errno == EINTR) continue;
        if (errno != EAGAIN) return LastError();
        if (!IsBlocking(socket)) return kWouldBlock;

        const int timeout = GetTimeout(socket, event == POLLIN ? SO_RCVTIMEO : SO_SNDTIMEO);
        const Result ready = WaitFor(socket, event, MillisLeft(start, timeout));
        if (Failed(ready)) return ready;
    }
}

Result ConnectWithoutBlocking(SocketHandle socket, const SocketAddress& peer, int millis) {
    const sockaddr_in address = ToSystem(peer);
    if (connect(socket, Generic(address), sizeof(address)) == 0) return kSuccess;
    if (errno != EINPROGRESS) return LastError();
    if (const Result ready = WaitFor(socket, POLLOUT, millis); Failed(ready)) return ready;

    int error = 0;
    socklen_t size = sizeof(error);
    getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
    return error == 0 ? kSuccess : SystemError(error);
}

// A host name that one of the C library's own threads looks up. Those may take as long as they like, also
// when a driver with this code in it has been unloaded.
class Lookup {
public:
    explicit Lookup(std::string_view host) : host_(host) {
        hints_.ai_family = AF_INET;
        hints_.ai_socktype = SOCK_STREAM;
        request_.ar_name = host_.c_str();
        request_.ar_request = &hints_;
    }
    ~Lookup() {
        if (request_.ar_result) freeaddrinfo(request_.ar_result);
    }
    Lookup(const Lookup&) = delete;
    Lookup& operator=(const Lookup&) = delete;

    bool Start() {
        gaicb* list[] = {&request_};
        return getaddrinfo_a(GAI_NOWAIT, list, 1, nullptr) == 0;
    }
    void Wait(int millis) const {
        const gaicb* list[] = {&request_};
        const timespec timeout{0, millis * 1'000'000L};
        gai_suspend(list, 1, &timeout);
    }
    bool IsRunning() { return gai_error(&request_) == EAI_INPROGRESS; }
    bool Cancel() { return gai_cancel(&request_) != EAI_NOTCANCELED; }
    uint32_t GetAddress() const {
        if (!request_.ar_result) return kNoAddress;
        return reinterpret_cast<const sockaddr_in*>(request_.ar_result->ai_addr)->sin_addr.s_addr;
    }

private:
    const std::string host_;
    addrinfo hints_{};
    gaicb request_{};
};

// Keeps a lookup that nobody waits for any more until the C library has done with it. A library that is
// unloaded meanwhile would take the list away.
void Abandon(std::unique_ptr<Lookup> lookup) {
    static std::mutex mutex;
    static auto& abandoned = *new std::list<std::unique_ptr<Lookup>>;
    KeepLoaded(&mutex);
    const std::lock_guard lock(mutex);
    abandoned.remove_if([](const auto& old) { return !old->IsRunning(); });
    abandoned.push_back(std::move(lookup));
}

}  // namespace

uint32_t ParseAddress(std::string_view dotted) { return inet_addr(std::string(dotted).c_str()); }

std::string AddressText(uint32_t address) {
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address, text, sizeof(text));
}

uint32_t ResolveHost(std::string_view host, int millis) {
    if (const uint32_t address = ParseAddress(host); address != kNoAddress) return address;

    auto lookup = std::make_unique<Lookup>(host);
    if (!lookup->Start()) return kNoAddress;
    for (int left = millis; left > 0 && lookup->IsRunning() && !StopRequested(); left -= kLookupSliceMillis)
        lookup->Wait(std::min(left, kLookupSliceMillis));
    if (!lookup->IsRunning()) return lookup->GetAddress();
    if (!lookup->Cancel()) Abandon(std::move(lookup));
    return kNoAddress;
}

std::string ResolveHostAddress(std::string_view host) {
    if (ParseAddress(host) != kNoAddress) return std::string(host);
    const uint32_t address = ResolveHost(host);
    return address == kNoAddress ? "" : AddressText(address);
}

Result CreateSocket(SocketKind kind) {
    const int type = kind == SocketKind::kStream ? SOCK_STREAM : SOCK_DGRAM;
    const int created = socket(AF_INET, type | SOCK_CLOEXEC, 0);
    return created < 0 ? LastError() : created;
}

bool IsStreamSocket(SocketHandle socket) {
    int type = 0;
    socklen_t size = sizeof(type);
    return getsockopt(socket, SOL_SOCKET, SO_TYPE, &type, &size) == 0 && type == SOCK_STREAM;
}

Result CloseSocket(SocketHandle socket) {
    // A thread that still waits for the socket would keep the connection open.
    shutdown(socket, SHUT_RDWR);
    return Check(close(socket));
}

Result AbortSocket(SocketHandle socket) {
    SetOption(socket, SOL_SOCKET, SO_LINGER, linger{1, 0});
    return Check(close(socket));
}

Result SetBlocking(SocketHandle socket, bool blocking) {
    const int flags = fcntl(socket, F_GETFL);
    if (flags < 0) return LastError();
    return Check(fcntl(socket, F_SETFL, blocking ? flags & ~O_NONBLOCK : flags | O_NONBLOCK));
}

Result SetSendTimeout(SocketHandle socket, int millis) { return SetTimeout(socket, SO_SNDTIMEO, millis); }

Result SetReceiveTimeout(SocketHandle socket, int millis) { return SetTimeout(socket, SO_RCVTIMEO, millis); }

Result SetReceiveBuffer(SocketHandle socket, int bytes) {
    return SetOption(socket, SOL_SOCKET, SO_RCVBUF, bytes);
}

Result EnableBroadcast(SocketHandle socket) { return SetOption(socket, SOL_SOCKET, SO_BROADCAST, 1); }

Result SetNoDelay(SocketHandle socket) { return SetOption(socket, IPPROTO_TCP, TCP_NODELAY, 1); }

Result KeepAlive(SocketHandle socket, int seconds) {
    constexpr int kProbes = 5;
    const int pause = std::max(seconds / (2 * kProbes), 1);
    const std::array<int, 3> options[] = {{SOL_SOCKET, SO_KEEPALIVE, 1},
                                          {IPPROTO_TCP, TCP_KEEPIDLE, std::max(seconds / 2, 1)},
                                          {IPPROTO_TCP, TCP_KEEPINTVL, pause},
                                          {IPPROTO_TCP, TCP_KEEPCNT, kProbes},
                                          // While data are on their way there are no probes.
                                          {IPPROTO_TCP, TCP_USER_TIMEOUT, seconds * 1000}};
    for (const auto& [level, option, value] : options)
        if (const Result result = SetOption(socket, level, option, value); Failed(result)) return result;
    return kSuccess;
}

Result Connect(SocketHandle socket, const SocketAddress& peer, int millis) {
    const bool blocking = IsBlocking(socket);
    if (blocking) SetBlocking(socket, false);
    const Result result = ConnectWithoutBlocking(socket, peer, millis);
    if (blocking) SetBlocking(socket, true);
    return result;
}

Result Bind(SocketHandle socket, const SocketAddress& local, bool reuse) {
    if (reuse) {
        const Result result = SetOption(socket, SOL_SOCKET, SO_REUSEADDR, 1);
        if (Failed(result)) return result;
    }
    const sockaddr_in address = ToSystem(local);
    return Check(bind(socket, Generic(address), sizeof(address)));
}

Result OpenDatagramReceiver(uint16_t port, int timeoutMillis) {
    const Result socket = CreateSocket(SocketKind::kDatagram);
    if (Failed(socket)) return socket;
    SetReceiveBuffer(socket, kDatagramBufferBytes);
    Result result = SetReceiveTimeout(socket, timeoutMillis);
    if (!Failed(result)) result = Bind(socket, {kAnyAddress, port}, true);
    if (!Failed(result)) return socket;
    CloseSocket(socket);
    return result;
}

Result Listen(SocketHandle socket, int backlog) { return Check(listen(socket, backlog)); }

Result Accept(SocketHandle socket, SocketAddress& peer) {
    const bool blocking = IsBlocking(socket);
    if (blocking) {
        const Result ready = WaitFor(socket, POLLIN, kForever);
        if (Failed(ready)) return ready;
    }
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    const int accepted =
        accept4(socket, Generic(address), &size, SOCK_CLOEXEC | (blocking ? 0 : SOCK_NONBLOCK));
    if (accepted < 0) return LastError();
    peer = FromSystem(address);
    return accepted;
}

Result GetLocalAddress(SocketHandle socket, SocketAddress& address) {
    return QueryAddress(getsockname, socket, address);
}

Result GetPeerAddress(SocketHandle socket, SocketAddress& address) {
    return QueryAddress(getpeername, socket, address);
}

Result Send(SocketHandle socket, common::Bytes data) {
    size_t sent = 0;
    const Result result = Transfer(socket, POLLOUT, [&]() -> ssize_t {
        const common::Bytes rest = data.subspan(sent);
        const ssize_t moved = send(socket, rest.data(), rest.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (moved < 0) return moved;
        sent += static_cast<size_t>(moved);
        if (sent == data.size()) return moved;
        errno = EAGAIN;
        return -1;
    });
    return sent > 0 ? static_cast<Result>(sent) : result;
}

Result Receive(SocketHandle socket, common::MutableBytes buffer) {
    return Transfer(socket, POLLIN, [&] { return recv(socket, buffer.data(), buffer.size(), MSG_DONTWAIT); });
}

Result SendTo(SocketHandle socket, common::Bytes datagram, const SocketAddress& peer) {
    const sockaddr_in address = ToSystem(peer);
    return Transfer(socket, POLLOUT, [&] {
        return sendto(socket, datagram.data(), datagram.size(), MSG_DONTWAIT | MSG_NOSIGNAL, Generic(address),
                      sizeof(address));
    });
}

Result ReceiveFrom(SocketHandle socket, common::MutableBytes buffer, SocketAddress& peer) {
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    const Result received = Transfer(socket, POLLIN, [&] {
        return recvfrom(socket, buffer.data(), buffer.size(), MSG_DONTWAIT, Generic(address), &size);
    });
    if (!Failed(received)) peer = FromSystem(address);
    return received;
}

Result WaitForSockets(std::span<SocketWait> sockets, int millis) {
    std::vector<pollfd> polled(sockets.size() + 1);
    for (size_t i = 0; i < sockets.size(); ++i) {
        polled[i].fd = sockets[i].socket;
        if (sockets[i].read) polled[i].events |= POLLIN;
        if (sockets[i].write) polled[i].events |= POLLOUT;
    }
    Result result = Poll(polled, millis);
    for (size_t i = 0; i < sockets.size(); ++i) {
        const short came = polled[i].revents;
        sockets[i].canRead = sockets[i].read && (came & (POLLIN | POLLHUP | POLLERR)) != 0;
        sockets[i].canWrite = sockets[i].write && (came & (POLLOUT | POLLHUP | POLLERR)) != 0;
        sockets[i].failed = (came & POLLERR) != 0;
        if (came & POLLNVAL) result = kNotOpen;
    }
    return result;
}

Result SelectSockets(SocketSet* read, SocketSet* write, SocketSet* failed, int millis) {
    struct Interest {
        SocketSet* set;
        bool read;
        bool write;
    };
    const Interest interests[] = {{read, true, false}, {write, false, true}, {failed, false, false}};

    std::vector<SocketWait> waits;
    for (const Interest& interest : interests) {
        if (!interest.set) continue;
        for (const SocketHandle socket : *interest.set)
            waits.push_back({.socket = socket, .read = interest.read, .write = interest.write});
    }
    const Result result = WaitForSockets(waits, millis);
    if (Failed(result) && result != kInterrupted) return result;

    int ready = 0;
    auto wait = waits.begin();
    for (const Interest& interest : interests) {
        if (!interest.set) continue;
        SocketSet asked;
        asked.swap(*interest.set);
        for (const SocketHandle socket : asked) {
            if (wait->canRead || wait->canWrite || wait->failed) interest.set->push_back(socket);
            ++wait;
        }
        ready += static_cast<int>(interest.set->size());
    }
    return Failed(result) ? result : ready;
}

}  // namespace platform
