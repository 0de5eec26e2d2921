// What the communication thread and the delay module hand to the work thread, in one order. A full queue
// makes them wait, so that nothing is lost.
#pragma once

#include <array>

#include "PublicLibrary/EngineLib/UnitCode/DataStruct/queue.h"
#include "common/wire/frames.h"

namespace relay {

enum class PacketKind : uint8_t {
    kLinkUp,
    kLinkDown,
    // A frame as it came.
    kFrame,
    // The body of a push that the delay module has held back.
    kDelayedPush,
};

struct PacketHead {
    PacketKind kind;
    // Of a delayed push.
    uint8_t subRequest = 0;
    // Names the connection; a delayed push has none.
    uint32_t link = 0;
};

class PacketQueue {
public:
    engine::Result Open() { return queue_.Create(kBytes, true) < 0 ? engine::kNoMemory : engine::kSuccess; }
    // Ends all waits; nothing comes through any more until the next Open.
    void Shut() { queue_.WakeAll(); }

    void Put(const PacketHead& head, common::Bytes data = {}) {
        // A record has no empty parts.
        constexpr uint8_t kNothing = 0;
        queue_.Put2(common::RecordBytes(head), data.empty() ? common::RecordBytes(kNothing) : data,
                    platform::kForever);
    }
    // For the work thread. Waits a moment; the data stays until the next call.
    bool Take(PacketHead& head, common::Bytes& data, int millis) {
        common::MutableBytes headBytes = common::MutableRecordBytes(head);
        common::MutableBytes dataBytes = data_;
        if (queue_.Get2(headBytes, dataBytes, millis) <= 0) return false;
        data = dataBytes;
        return true;
    }

private:
    static constexpr uint32_t kBytes = 4 << 20;

    engine::s_CLocalMtxQueue queue_;
    std::array<uint8_t, common::kFrameBufferSize> data_;
};

}  // namespace relay
