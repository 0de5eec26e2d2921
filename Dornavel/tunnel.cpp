#include "Dornavel/tunnel.h"

#include <algorithm>
#include <string>

#include "common/text.h"
#include "platform/clock.h"

namespace dornavel {
namespace {

using platform::Failed;
using platform::SocketHandle;

constexpr size_t kMaxHostLength = 255;
constexpr size_t kMaxHeadBytes = 16 << 10;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Anything else could change the request.
bool IsHost(std::string_view host) {
    const auto fits = [](char c) {
        return IsDigit(c) || (c >= 'a' && c <= 'z') || c == '.' || c == '-' || c == '_';
    };
    return !host.empty() && host.size() <= kMaxHostLength && std::ranges::all_of(common::ToLower(host), fits);
}

// As HTTP/1.0, to which a proxy sends no interim replies. A new socket has room for it all.
bool SendRequest(SocketHandle socket, std::string_view host, uint16_t port) {
    const std::string target = std::string(host) + ":" + std::to_string(port);
    const std::string request = "CONNECT " + target + " HTTP/1.0\r\nHost: " + target + "\r\n\r\n";
    return platform::Send(socket, common::BytesOf(request)) == std::ssize(request);
}

// Byte by byte, for what follows the empty line is the caller's. Empty after a failure.
std::string ReceiveHead(SocketHandle socket, uint64_t deadline) {
    std::string head;
    while (!head.ends_with("\n\r\n") && !head.ends_with("\n\n")) {
        const auto millisLeft = static_cast<int>(deadline - platform::TickMillis());
        if (millisLeft <= 0 || head.size() == kMaxHeadBytes) return {};
        char byte;
        if (Failed(platform::SetReceiveTimeout(socket, millisLeft))) return {};
        if (platform::Receive(socket, common::MutableRecordBytes(byte)) != 1) return {};
        head += byte;
    }
    return head;
}

bool IsAgreement(std::string_view head) {
    const std::vector<std::string_view> words =
        common::Split(head.substr(0, head.find_first_of("\r\n")), ' ');
    if (words.size() < 2 || !words[0].starts_with("HTTP/1.")) return false;
    const std::string_view status = words[1];
    return status.size() == 3 && status[0] == '2' && std::ranges::all_of(status, IsDigit);
}

}  // namespace

SocketHandle OpenTunnel(const platform::SocketAddress& proxy, std::string_view host, uint16_t port,
                        int millis) {
    if (!IsHost(host)) return platform::kNoSocket;
    const uint64_t deadline = platform::TickMillis() + millis;
    const platform::Result socket = platform::CreateSocket(platform::SocketKind::kStream);
    if (Failed(socket)) return platform::kNoSocket;

    if (!Failed(platform::Connect(socket, proxy, millis)) && SendRequest(socket, host, port) &&
        IsAgreement(ReceiveHead(socket, deadline)) && !Failed(platform::SetReceiveTimeout(socket, 0)))
        return socket;
    platform::CloseSocket(socket);
    return platform::kNoSocket;
}

}  // namespace dornavel
