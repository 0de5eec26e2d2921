#include "platform/screen/broadcast_ring.h"

namespace platform {

Result BroadcastRing::Start(uint16_t port) {
    const Result socket = OpenDatagramReceiver(port, 0);
    if (Failed(socket)) return socket;
    const Result started = thread_.Start("broadcast ring", [this, socket] {
        Listen(socket);
        CloseSocket(socket);
    });
    if (Failed(started)) CloseSocket(socket);
    return started;
}

void BroadcastRing::Listen(SocketHandle socket) {
    constexpr int kPauseAfterFailureMillis = 100;
    // A longer datagram would otherwise be cut to the right size.
    struct {
        common::BroadcastBlock block;
        uint8_t excess;
    } datagram{};
    while (!StopRequested()) {
        const Result size = Receive(socket, common::MutableRecordBytes(datagram));
        if (size == sizeof(datagram.block)) Put(datagram.block);
        if (Failed(size) && size != kInterrupted) SleepReal(kPauseAfterFailureMillis);
    }
}

bool BroadcastRing::Put(const common::BroadcastBlock& block) {
    const uint64_t put = put_.load(std::memory_order_relaxed);
    if (put - taken_.load(std::memory_order_acquire) == kCapacity) return false;
    blocks_[put % kCapacity] = block;
    put_.store(put + 1, std::memory_order_release);
    return true;
}

bool BroadcastRing::Take(common::BroadcastBlock& block) {
    const uint64_t taken = taken_.load(std::memory_order_relaxed);
    if (taken == put_.load(std::memory_order_acquire)) return false;
    block = blocks_[taken % kCapacity];
    taken_.store(taken + 1, std::memory_order_release);
    return true;
}

}  // namespace platform
