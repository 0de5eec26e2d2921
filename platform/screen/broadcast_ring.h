// The receiver of the LAN broadcast: a thread of its own puts each datagram into a ring, from which one other
// thread takes them in their order. What comes while the ring is full is lost.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "common/wire/lan_scrambler.h"
#include "platform/errors.h"
#include "platform/sockets.h"
#include "platform/threads.h"

namespace platform {

class BroadcastRing {
public:
    // The sender sends a whole market in one burst.
    static constexpr size_t kCapacity = 8192;

    // Hears the port on every address, beside other receivers of this machine, until its end. Datagrams
    // that are not of exactly one block are passed over.
    Result Start(uint16_t port);
    // What the thread does with a datagram; without Start, for whoever stands in for it. False when full.
    bool Put(const common::BroadcastBlock& block);
    // False when there is none.
    bool Take(common::BroadcastBlock& block);

private:
    void Listen(SocketHandle socket);

    std::vector<common::BroadcastBlock> blocks_ = std::vector<common::BroadcastBlock>(kCapacity);
    // Both only count up, each by its own thread.
    std::atomic<uint64_t> put_ = 0;
    std::atomic<uint64_t> taken_ = 0;
    Thread thread_;
};

}  // namespace platform
