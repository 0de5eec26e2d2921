// For tests and benchmarks: a terminal as the data service sees it, ports for such a service, and what its
// replies say.
#pragma once

#include <unistd.h>

#include <optional>
#include <stdexcept>
#include <string>

#include "common/checksum.h"
#include "common/wire/data_service.h"
#include "common/wire/frames.h"
#include "platform/sockets.h"

namespace transcoder {

// The first of two neighbouring ports that nobody has. Programs that run at the same time get others.
inline int FindServicePort() {
    constexpr int kFirst = 20000;
    constexpr int kPairs = 6000;
    const auto isFree = [](int port) {
        const platform::SocketHandle socket = platform::CreateSocket(platform::SocketKind::kStream);
        const auto bound = platform::Bind(socket, {platform::kAnyAddress, static_cast<uint16_t>(port)}, true);
        platform::CloseSocket(socket);
        return !common::Failed(bound);
    };
    for (int i = 0; i < kPairs; ++i) {
        const int port = kFirst + (getpid() + i) % kPairs * 2;
        if (isFree(port) && isFree(port + 1)) return port;
    }
    throw std::runtime_error("no port for the test");
}

struct ReceivedPart {
    common::ServiceReplyHead head;
    std::string body;
};

// Takes the first frame out of the text, which holds whole ones.
inline ReceivedPart TakePart(std::string& frames) {
    common::ShortFrame frame;
    common::Bytes bytes;
    const common::Result size = common::CutShortFrame(common::BytesOf(frames), frame, bytes);
    common::ByteReader reader(bytes);
    ReceivedPart part{reader.Read<common::ServiceReplyHead>(), {}};
    if (size <= 0 || !reader.Ok() || frame.crc != common::Crc16(bytes))
        throw std::runtime_error("no frame of a reply");
    part.body = common::TextOf(reader.Take(reader.Left()));
    frames.erase(0, size);
    return part;
}

class TestTerminal {
public:
    // Its own address may be any of this machine, as 127.0.0.2.
    explicit TestTerminal(int port, const char* address = nullptr) {
        if (address) platform::Bind(socket_, {platform::ParseAddress(address), 0}, false);
        if (common::Failed(platform::Connect(
                socket_, {platform::ParseAddress("127.0.0.1"), static_cast<uint16_t>(port)})))
            throw std::runtime_error("no connection");
        // Only a failing test waits so long.
        platform::SetReceiveTimeout(socket_, 20'000);
    }
    ~TestTerminal() { platform::CloseSocket(socket_); }
    TestTerminal(const TestTerminal&) = delete;
    TestTerminal& operator=(const TestTerminal&) = delete;

    platform::SocketHandle Socket() const { return socket_; }

    void SendBytes(std::string_view bytes) { platform::Send(socket_, common::BytesOf(bytes)); }
    // False when there is no room for anything.
    bool TrySend(std::string_view bytes) {
        platform::SetBlocking(socket_, false);
        const common::Result size = platform::Send(socket_, common::BytesOf(bytes));
        platform::SetBlocking(socket_, true);
        return size != platform::kWouldBlock;
    }
    static std::string Request(uint8_t family, common::ServiceFunction function, std::string_view body,
                               uint16_t id = 7) {
        const std::string request =
            std::string(common::RecordText(common::ServiceRequestHead{family, function, id})) +
            std::string(body);
        common::ShortFrame frame;
        frame.lengthWord = static_cast<uint16_t>(request.size());
        return std::string(common::RecordText(frame)) + request;
    }
    template <class Body>
    void Ask(uint8_t family, common::ServiceFunction function, const Body& body) {
        SendBytes(Request(family, function, common::RecordText(body)));
    }
    static std::string LoginRequest(std::string_view user, std::string_view password) {
        common::ServiceLogin login{};
        common::SetText(login.user, user);
        common::SetText(login.password, password);
        return Request(common::kTerminalFamily, common::ServiceFunction::kLogin, common::RecordText(login));
    }
    void LogIn(std::string_view user, std::string_view password) { SendBytes(LoginRequest(user, password)); }

    // Nothing when the service closes the connection first.
    std::optional<ReceivedPart> Receive() {
        for (;;) {
            common::ShortFrame frame;
            common::Bytes body;
            if (common::CutShortFrame(common::BytesOf(received_), frame, body) > 0)
                return TakePart(received_);
            uint8_t buffer[65536];
            const common::Result size = platform::Receive(socket_, buffer);
            if (size == platform::kTimedOut) throw std::runtime_error("no answer");
            if (size <= 0) return {};
            received_ += common::TextOf(common::BytesOf(buffer, size));
        }
    }
    // Something has come, or the end.
    bool HasNews() {
        platform::SocketWait waits[] = {{.socket = socket_, .read = true}};
        return platform::WaitForSockets(waits, 0) > 0;
    }
    bool IsClosed() { return !Receive(); }
    // The rights, or a negative status; nothing when the service closes the connection.
    std::optional<int32_t> ReceiveLogin() {
        const auto part = Receive();
        if (!part) return {};
        return part->head.status < 0
                   ? part->head.status
                   : common::ByteReader(common::BytesOf(part->body)).Read<common::ServiceLoginReply>().rights;
    }

private:
    const platform::SocketHandle socket_ = platform::CreateSocket(platform::SocketKind::kStream);
    std::string received_;
};

}  // namespace transcoder
