/*
 * Turns the platform's socket calls into the results that the drivers expect, and adds the loops
 * that move a whole buffer. SendAll and RecvAll share one loop, which hands each remaining piece
 * to a single transfer until nothing is left, the tries are used up or the transfer ends
 * otherwise. The text functions at the end only format bytes.
 */
#include "PublicLibrary/EngineLib/UnitCode/socket.h"

#include <algorithm>

#include "common/text.h"

namespace engine {

namespace {

template <class Span>
Result TransferAll(Result (&transfer)(SocketHandle, Span), SocketHandle socket, Span whole, int tries) {
    // What is left shrinks with each transfer, and progress neither uses up a try nor gives one
    // back. An end or a failure after part of the data returns just that result, so the caller
    // does not learn how much was moved.
    Span rest = whole;
    while (!rest.empty() && tries > 0) {
        const Result moved = transfer(socket, rest);
        if (moved == platform::kTimedOut)
            --tries;
        else if (moved > 0)
            rest = rest.subspan(moved);
        else
            return moved;
    }
    // Empty data is complete without a transfer, even with no tries; other data with no tries is a
    // time-out at once.
    return rest.empty() ? static_cast<Result>(whole.size()) : kSocketTimeout;
}

bool IsHigh(char byte) { return (byte & 0x80) != 0; }

}  // namespace

Result MSocket::Create(SocketHandle& socket, SocketKind kind) {
    const Result created = platform::CreateSocket(kind);
    socket = Failed(created) ? kNoSocket : created;
    return Failed(created) ? created : kSuccess;
}

Result MSocket::Connect(SocketHandle socket, const MString& host, uint16_t port) {
    const uint32_t address = platform::ResolveHost(host);
    if (address == platform::kNoAddress) return platform::kUnknownHost;
    return platform::Connect(socket, {address, port});
}

Result MSocket::Bind(SocketHandle socket, uint16_t port) {
    // A server that starts again gets its port at once; a datagram port would be shared with its present
    // owner.
    return platform::Bind(socket, {platform::kAnyAddress, port}, platform::IsStreamSocket(socket));
}

SocketHandle MSocket::Accept(SocketHandle socket, uint32_t& peerAddress, uint16_t& peerPort) {
    platform::SocketAddress peer;
    const Result accepted = platform::Accept(socket, peer);
    peerAddress = peer.address;
    peerPort = peer.port;
    return Failed(accepted) ? kNoSocket : accepted;
}

Result MSocket::Select(SocketHandle socket, SocketSet* read, SocketSet* write, SocketSet* error,
                       uint32_t millis) {
    if (socket == kNoSocket) return -1;
    // A wait above INT32_MAX would turn negative in the cast, so it is cut to that. The sets
    // decide what is waited for; the socket is only compared with kNoSocket.
    const Result ready =
        platform::SelectSockets(read, write, error, static_cast<int>(std::min<uint32_t>(millis, INT32_MAX)));
    if (Failed(ready)) return ready;
    return ready > 0 ? kSuccess : platform::kTimedOut;
}

Result MSocket::SendAll(SocketHandle socket, common::Bytes data, int tries) {
    return TransferAll(Send, socket, data, tries);
}

Result MSocket::RecvAll(SocketHandle socket, common::MutableBytes buffer, int tries) {
    return TransferAll(Recv, socket, buffer, tries);
}

MString MSocket::BytesToHex(common::Bytes bytes) { return common::ToHex(bytes); }

MString MSocket::BytesToText(common::Bytes bytes) {
    constexpr char kFirstKept = 31;
    constexpr char kDelete = 127;
    std::string text(common::TextOf(bytes));
    for (size_t i = 0; i < text.size(); ++i) {
        // Two high bytes in a row stay as one character, and the index skips the second so that it
        // can't start another pair. At the last byte, i + 1 reads the string's terminating null,
        // which is not high. A lone high byte becomes '.' whether char is signed (below 31) or
        // unsigned (above 127).
        if (IsHigh(text[i]) && IsHigh(text[i + 1]))
            ++i;
        else if (text[i] < kFirstKept || text[i] >= kDelete)
            text[i] = '.';
    }
    return text;
}

}  // namespace engine
