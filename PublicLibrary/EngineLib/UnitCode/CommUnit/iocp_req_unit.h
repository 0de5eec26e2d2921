// What has come for the host: requests, and the beginnings and ends of links. Any thread may call anything,
// but not beside Create.
#pragma once

#include <atomic>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/comm_records.h"
#include "PublicLibrary/EngineLib/UnitCode/DataStruct/queue.h"

namespace engine {

// A MRateMeter for any threads.
class SharedRateMeter {
public:
    void Count() {
        const std::lock_guard lock(mutex_);
        meter_.Add(1);
    }
    uint32_t GetRate() {
        const std::lock_guard lock(mutex_);
        return meter_.GetRate();
    }

private:
    std::mutex mutex_;
    MRateMeter meter_;
};

class MIocpReqUnit {
public:
    Result Create(uint32_t queueBytes);
    // From now on nothing is taken or given any more, and nobody waits.
    void Close() { queue_.WakeAll(); }

    // kRequestLost when there is no room.
    Result PutRequest(const IocpRequestHeader& header, common::Bytes payload);
    // Waits a second for room; then the event is lost.
    void PutEvent(const IocpRequestHeader& header);
    // Waits half a second. Cuts the buffer to the payload, which has room in common::kFrameBufferSize. The
    // tick is that of PutRequest, in microseconds. kLoopbufEmpty when nothing came, kNotInitialised when
    // closed.
    Result Get(IocpRequestHeader& header, common::MutableBytes& payload, uint64_t& tick);

    uint32_t GetCount() { return queue_.GetCount(); }
    uint32_t GetUsedPercent();
    uint32_t GetQueueBytes();
    uint32_t GetRequestRate() { return requests_.GetRate(); }
    uint32_t GetLostRate() { return lost_.GetRate(); }

private:
    s_CLocalMtxQueue queue_;
    SharedRateMeter requests_;
    SharedRateMeter lost_;
};

}  // namespace engine
