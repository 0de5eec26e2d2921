// Sockets for callers outside; the program's own network parts use platform/sockets.h. MStreamSocket is one
// connection, used by one thread at a time; the free functions wait for many. Failures are results, nothing
// throws, and nothing has to be started or cleaned up.
#pragma once

#include <cstdint>

#include "platform/sockets.h"
#include "transcoder/base/mstring.h"
#include "transcoder/base/object.h"

namespace transcoder {

using platform::kNoSocket;
using platform::SocketAddress;
using platform::SocketHandle;

// What a call that moves data or waits gives on failure.
constexpr int kSocketError = -1;

class MSocket : public MObject {
public:
    static constexpr const char* kClassName = "MSocket";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MSocket>; }

    static common::Result Startup() { return common::kSuccess; }
    static int Cleanup() { return 0; }
    static common::Result SetBlocking(SocketHandle socket) { return platform::SetBlocking(socket, true); }
    static common::Result SetNonBlocking(SocketHandle socket) { return platform::SetBlocking(socket, false); }
};

// An SPX connection is a TCP connection to the port of the same number.
enum class Transport { kSpx = 0, kTcp = 1 };

class MStreamSocket {
public:
    explicit MStreamSocket(Transport transport) : transport_(transport) {}
    MStreamSocket(const MStreamSocket&) = delete;
    MStreamSocket& operator=(const MStreamSocket&) = delete;
    virtual ~MStreamSocket() { CloseSocket(); }

    // Adopts a connected socket, which stays adopted when false tells that its addresses can't be read.
    virtual bool Attach(SocketHandle socket);
    // Creates the socket when there is none. A failed connect closes it, an unknown host does not.
    virtual bool Connect(const MString& host, uint16_t port);

    bool CreateSocket();
    int Close() { return CloseSocket(); }
    int CloseSocket();

    // The bytes received, 0 when the peer has closed, or kSocketError.
    int Receive(char* buffer, int size);
    // Tries once and up to so many times again, 50 ms apart while the socket would block. The bytes sent,
    // which may be fewer than asked for, or kSocketError.
    int Send(const void* data, int length, int retries);

    SocketHandle GetSocket() const { return socket_; }
    const SocketAddress& GetLocalAddress() const { return localAddress_; }
    const SocketAddress& GetPeerAddress() const { return peerAddress_; }

private:
    const Transport transport_;
    SocketHandle socket_ = kNoSocket;
    // Known after Attach only.
    SocketAddress localAddress_;
    SocketAddress peerAddress_;
};

// Sockets to wait for.
using MSocketSet = platform::SocketSet;

void FdSetZero(MSocketSet* set);
// Ignores one beyond the 64th.
void FdSetAdd(SocketHandle socket, MSocketSet* set);
bool FdIsSet(SocketHandle socket, const MSocketSet* set);

// Waits until a socket of the sets is ready and leaves only the ready ones in them. How many those are, 0 on
// time-out or when the thread is asked to stop, or kSocketError. Any set may be null; the first number means
// nothing here.
int SocketSelect(int highest, MSocketSet* read, MSocketSet* write, MSocketSet* exception, int seconds);
int SocketSelectAll(MSocketSet* read, MSocketSet* write, MSocketSet* exception, int seconds);

bool SocketHasError(SocketHandle socket);
// Whether it can be waited for, not whether it is ready.
bool SocketSelectRead(SocketHandle socket);
bool SocketSelectWrite(SocketHandle socket);

// 0 or the system's bare error number.
int SocketSetBlocking(SocketHandle socket);
int SocketSetNonBlocking(SocketHandle socket);

// One transfer: the bytes moved or kSocketError.
int SocketSend(SocketHandle socket, const void* data, int length);
int SocketRecv(SocketHandle socket, void* buffer, int size);

// Stores the address of a host; false when there is none. SPX knows no host names, only networks, which are
// dotted addresses.
bool ResolveSocketAddress(const char* host, SocketAddress* address, Transport transport);

}  // namespace transcoder
