// A driver's pushes on their way from its threads to the adapter's. When the adapter falls behind, the push
// that finds no room is lost, and the oldest ones make room for the next: then the driver's tables know more.
#pragma once

#include <array>
#include <atomic>

#include "common/wire/frames.h"
#include "transcoder/base/queue.h"
#include "transcoder/drivers/driver_library.h"

namespace transcoder {

class ReceiveQueue {
public:
    // The name and the code are for the log.
    ReceiveQueue(const char* name, uint32_t overflowCode, int kilobytes);

    // For the driver's threads. Too long a push is left out.
    bool EnqueueFrame(const PushHead& head, common::Bytes data);

    // For the adapter's thread. Waits a moment for a push; its data stays until the next call.
    bool PopFrame(PushHead& head, common::Bytes& data);
    bool HasData() { return queue_.HasData(); }
    int GetUsedPercent() { return queue_.GetUsedPercent(); }
    // Since it was cleared.
    bool HasLostPushes() const { return hasLostPushes_; }
    void Clear();

private:
    void MakeRoom();

    const char* const name_;
    const uint32_t overflowCode_;
    s_CLocalMtxQueue queue_;
    std::atomic<bool> hasLostPushes_ = false;
    std::array<uint8_t, common::kFrameBufferSize> data_;
};

}  // namespace transcoder
