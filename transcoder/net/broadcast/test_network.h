// For tests: a working folder whose lists name every receiver of this machine, and a port of its own there.
#pragma once

#include <sys/socket.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <string>

#include "platform/files.h"
#include "platform/sockets.h"
#include "platform/test_folder.h"
#include "transcoder/base/log.h"
#include "transcoder/net/broadcast/sender.h"

namespace transcoder {

// Far more than anything takes; only a failing test waits so long.
constexpr int kTestPatienceMillis = 20000;

// Holds a port that nobody else had, and receives on it.
class TestPort {
public:
    TestPort() {
        // Without reuse, or the system might choose a port that another test shares.
        if (common::Failed(platform::Bind(socket_, {}, false)) ||
            common::Failed(platform::GetLocalAddress(socket_, local_)))
            throw std::runtime_error("no port for the test");
        platform::SetReceiveTimeout(socket_, kTestPatienceMillis);
        platform::SetReceiveBuffer(socket_, 1 << 20);
    }
    ~TestPort() { platform::CloseSocket(socket_); }
    TestPort(const TestPort&) = delete;
    TestPort& operator=(const TestPort&) = delete;

    uint16_t Number() const { return local_.port; }

    // Lets listeners bind it too.
    void Share() {
        const int on = 1;
        setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
    }

    // Empty when none comes.
    std::string Receive() {
        platform::SocketAddress sender;
        return Receive(sender);
    }
    std::string Receive(platform::SocketAddress& sender) {
        uint8_t datagram[1024];
        const common::Result size = platform::ReceiveFrom(socket_, datagram, sender);
        return std::string(common::TextOf(common::BytesOf(datagram, std::max(size, 0))));
    }

private:
    const platform::SocketHandle socket_ = platform::CreateSocket(platform::SocketKind::kDatagram);
    platform::SocketAddress local_;
};

class TestNetwork {
public:
    TestNetwork() {
        CreateLogDirectory();
        platform::CreateFolder("cfg");
        platform::ReplaceFile("cfg\\subnets.ini", "[SUBNETS]\n127.255.255.255\n");
    }

    static std::unique_ptr<CCaster> OpenCaster(uint16_t port) {
        auto caster = std::make_unique<CUdpCaster>();
        if (!caster->Open(port)) throw std::runtime_error("no socket for the test");
        return caster;
    }

    // Of 2024-03-05.
    static std::string Errors() {
        std::string log;
        platform::ReadFile("log\\e240305.log", log);
        return log;
    }

private:
    const platform::TestFolder folder_;
};

// A transcoder as far as its broadcast goes. Every market has come as far as its number says.
struct TestStation : StatusSource {
    explicit TestStation(const BroadcastSettings& settings = {}) : sender(settings, state, *this) {
        const bool single = settings.MDXMODE == WorkMode::kSingle;
        state.g_bBroadcastOn = single;
        state.g_nStandbyState = single ? kStandbyRunning : kStandbyListening;
        state.isWithinHours[kShenzhen] = true;
    }

    MarketProgress GetMarketProgress(int market) const override {
        const auto number = static_cast<uint16_t>(market);
        return {20240301u + number, 93001u + number, 20240311u + number, static_cast<uint16_t>(571 + number)};
    }

    // A quote of Shanghai that has this number for its body.
    bool SendQuote(uint32_t number = 0) {
        common::LanBroadcastRecord record{};
        sender.BroadcastStamp(record, 17);
        record.SetBody(number);
        return sender.BroadcastRecord(record);
    }

    EngineState state;
    LanSender sender;
};

}  // namespace transcoder
