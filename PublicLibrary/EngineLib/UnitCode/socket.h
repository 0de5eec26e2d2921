// TCP and UDP over IPv4 for the drivers, without any state: who creates a socket closes it. Every wait ends
// early with platform::kInterrupted when the calling thread is asked to stop. Addresses are in network byte
// order, ports in the machine's.
#pragma once

#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/bytes.h"
#include "platform/sockets.h"

namespace engine {

using platform::kNoSocket;
using platform::SocketHandle;
using platform::SocketKind;
using platform::SocketSet;

class MSocket {
public:
    // The network needs no start, whatever the version.
    static Result Startup(uint8_t /*major*/ = 1, uint8_t /*minor*/ = 1) { return kSuccess; }

    // All ones for what is no dotted address.
    static uint32_t IpToNumber(const MString& text) { return platform::ParseAddress(text); }
    static MString AddressToText(uint32_t address) { return platform::AddressText(address); }
    // A dotted address as it is, else the first address of the name; empty when there is none.
    static MString ResolveHost(const MString& host) { return platform::ResolveHostAddress(host); }

    // The socket is kNoSocket after a failure.
    static Result Create(SocketHandle& socket, SocketKind kind);
    // -1 for kNoSocket.
    static Result Close(SocketHandle socket) {
        return socket == kNoSocket ? -1 : platform::CloseSocket(socket);
    }
    // Resets the connection and drops what was not sent. 0 for kNoSocket.
    static Result CloseAbort(SocketHandle socket) {
        return socket == kNoSocket ? 0 : platform::AbortSocket(socket);
    }

    static Result SetBlocking(SocketHandle socket) { return platform::SetBlocking(socket, true); }
    static Result SetNonBlocking(SocketHandle socket) { return platform::SetBlocking(socket, false); }
    // In milliseconds; 0 is without limit.
    static constexpr auto& SetRecvTimeout = platform::SetReceiveTimeout;
    static constexpr auto& SetSendTimeout = platform::SetSendTimeout;
    static void SetNoDelay(SocketHandle socket) { platform::SetNoDelay(socket); }

    // Waits for the connection in either mode.
    static Result Connect(SocketHandle socket, const MString& host, uint16_t port);
    // To every local address.
    static Result Bind(SocketHandle socket, uint16_t port);
    static constexpr auto& Listen = platform::Listen;
    // The new socket, or kNoSocket.
    static SocketHandle Accept(SocketHandle socket, uint32_t& peerAddress, uint16_t& peerPort);

    // 1 when a socket of the sets is ready; only the ready ones are left in them. Every other result means
    // "not ready": -1 for kNoSocket, platform::kTimedOut or a failure. Any set may be null.
    static Result Select(SocketHandle socket, SocketSet* read, SocketSet* write, SocketSet* error,
                         uint32_t millis);

    // One transfer: the bytes moved, 0 when the peer has closed, or a failure.
    static constexpr auto& Send = platform::Send;
    static constexpr auto& Recv = platform::Receive;
    // The whole length, 0 when the peer has closed, or a failure. Only a time-out of the socket uses up one
    // of the tries; after the last the result is kSocketTimeout.
    static Result SendAll(SocketHandle socket, common::Bytes data, int tries);
    static Result RecvAll(SocketHandle socket, common::MutableBytes buffer, int tries);

    // For logs: two upper-case digits a byte, and the bytes with '.' for those that can't be printed.
    static MString BytesToHex(common::Bytes bytes);
    static MString BytesToText(common::Bytes bytes);
};

}  // namespace engine
