// For tests: strangers who connect to a port of this machine without end, and say nothing.
#pragma once

#include <array>
#include <thread>
#include <vector>

#include "platform/sockets.h"

namespace platform {

// They stop when it goes.
class TestStrangers {
public:
    explicit TestStrangers(uint16_t port) {
        for (int i = 0; i < 4; ++i)
            threads_.emplace_back([port](const std::stop_token& stop) { ConnectUntil(stop, port); });
    }

private:
    static void ConnectUntil(const std::stop_token& stop, uint16_t port) {
        std::array<SocketHandle, 100> held;
        held.fill(kNoSocket);
        for (size_t i = 0; !stop.stop_requested(); i = (i + 1) % held.size()) {
            AbortSocket(held[i]);
            held[i] = CreateSocket(SocketKind::kStream);
            // A port that takes no more for now keeps nobody waiting.
            SetBlocking(held[i], false);
            Connect(held[i], {ParseAddress("127.0.0.1"), port}, 0);
        }
        for (const SocketHandle socket : held) AbortSocket(socket);
    }

    std::vector<std::jthread> threads_;
};

}  // namespace platform
