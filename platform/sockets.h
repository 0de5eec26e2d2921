// TCP and UDP over IPv4. Every wait uses poll and ends early with kInterrupted when the calling thread is
// asked to stop, also on a socket in blocking mode; what needs no wait is still done then. Sending never
// raises a signal. Sockets are plain numbers here; who owns one closes it.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "platform/errors.h"

namespace platform {

using SocketHandle = int;
constexpr SocketHandle kNoSocket = -1;

struct SocketAddress {
    // The address in network byte order, as protocols and settings carry it; the port in the machine's.
    uint32_t address = 0;
    uint16_t port = 0;

    bool operator==(const SocketAddress&) const = default;
};

constexpr uint32_t kAnyAddress = 0;
constexpr uint32_t kNoAddress = 0xFFFFFFFF;
// The failure of a connection to a host that has no address.
constexpr Result kUnknownHost = SystemError(EADDRNOTAVAIL);

// kNoAddress for what is no dotted address.
uint32_t ParseAddress(std::string_view dotted);
std::string AddressText(uint32_t address);
// A dotted address or the first address of a host name; kNoAddress when there is none in time.
uint32_t ResolveHost(std::string_view host, int millis = 10000);
// A dotted address as it is, else that of the host name as a text; empty when there is none in time.
std::string ResolveHostAddress(std::string_view host);

enum class SocketKind { kStream, kDatagram };

// The new socket or a failure. It is closed when the program starts another.
Result CreateSocket(SocketKind kind);
bool IsStreamSocket(SocketHandle socket);
Result CloseSocket(SocketHandle socket);
// Drops what was not sent and resets the connection.
Result AbortSocket(SocketHandle socket);

Result SetBlocking(SocketHandle socket, bool blocking);
// Of one Send or Receive in blocking mode; 0 is without limit.
Result SetSendTimeout(SocketHandle socket, int millis);
Result SetReceiveTimeout(SocketHandle socket, int millis);
Result SetReceiveBuffer(SocketHandle socket, int bytes);
Result EnableBroadcast(SocketHandle socket);
Result SetNoDelay(SocketHandle socket);
// A connection whose peer has gone without a word fails about so many seconds after it fell silent.
Result KeepAlive(SocketHandle socket, int seconds);

// Waits for the connection at most so long, in either mode.
Result Connect(SocketHandle socket, const SocketAddress& peer, int millis = 20000);
// With reuse several receivers of one machine share a datagram port, and a server takes its port again at
// once.
Result Bind(SocketHandle socket, const SocketAddress& local, bool reuse);
// A new datagram socket that hears the port on every address, shares it with the machine's other receivers
// and waits so long in each receive; or a failure.
Result OpenDatagramReceiver(uint16_t port, int timeoutMillis);
Result Listen(SocketHandle socket, int backlog);
// The new socket, in the mode of the listening one, or a failure.
Result Accept(SocketHandle socket, SocketAddress& peer);
Result GetLocalAddress(SocketHandle socket, SocketAddress& address);
Result GetPeerAddress(SocketHandle socket, SocketAddress& address);

// One transfer: the bytes moved, 0 when the peer has closed, or a failure. In blocking mode Send moves them
// all unless it is ended early.
Result Send(SocketHandle socket, common::Bytes data);
Result Receive(SocketHandle socket, common::MutableBytes buffer);
Result SendTo(SocketHandle socket, common::Bytes datagram, const SocketAddress& peer);
Result ReceiveFrom(SocketHandle socket, common::MutableBytes buffer, SocketAddress& peer);

struct SocketWait {
    SocketHandle socket = kNoSocket;
    // What to wait for, and what came of it.
    bool read = false;
    bool write = false;
    bool canRead = false;
    bool canWrite = false;
    bool failed = false;
};

// How many sockets are ready; 0 on time-out; kInterrupted on a stop request; kNotOpen when one is no open
// socket. kNoSocket is passed over.
Result WaitForSockets(std::span<SocketWait> sockets, int millis);

using SocketSet = std::vector<SocketHandle>;

// Waits for sets of sockets, of which any may be null. Leaves only the ready ones in them and tells how many
// those are. A failure other than kInterrupted leaves the sets as they were.
Result SelectSockets(SocketSet* read, SocketSet* write, SocketSet* failed, int millis);

}  // namespace platform
