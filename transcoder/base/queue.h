// First-in first-out queues of records of one to four parts. Operations give a positive length; 0 for nothing
// to read and for other successes; or a negative code, whose text GetErrorText then has. The program itself
// uses s_CLocalMtxQueue; s_CBaseQueue is for callers outside.
#pragma once

#include "common/record_ring.h"
#include "platform/record_queue.h"
#include "transcoder/base/mstring.h"

namespace transcoder {

using QueueWriteParts = std::span<const common::Bytes>;
using QueueReadParts = std::span<common::MutableBytes>;

class QueueFailure : public platform::LastRingFailure {
public:
    explicit QueueFailure(const char* unit) : unit_(unit) {}
    MString GetText() const;

private:
    const char* const unit_;
};

// Works in a block of the caller's, which another queue may have formatted. For one thread at a time.
class s_CBaseQueue {
public:
    int Create(uint32_t* buffer, uint32_t size) { return failure_.Note(ring_.Create(buffer, size)); }
    int Open(uint32_t* buffer) { return failure_.Note(ring_.Open(buffer)); }
    void Detach() { ring_.Detach(); }
    void Close() { Detach(); }

    int WriteData(common::Bytes data) { return WriteDataEx({&data, 1}); }
    int WriteDataEx(QueueWriteParts parts) { return failure_.Note(ring_.Write(parts)); }
    int ReadData(common::MutableBytes buffer) { return ReadDataEx({&buffer, 1}); }
    // Cuts each buffer to the part received.
    int ReadDataEx(QueueReadParts buffers) { return failure_.Note(ring_.Read(buffers)); }
    // Read and leave the record.
    int PeekData(common::MutableBytes buffer) { return PeekDataEx({&buffer, 1}); }
    int PeekDataEx(QueueReadParts buffers) { return failure_.Note(ring_.Peek(buffers)); }

    bool HasData() const { return ring_.HasData(); }
    int Clear() { return failure_.Note(ring_.Clear()); }
    int GetUsedPercent() { return failure_.Note(ring_.GetUsedPercent()); }
    int GetTotalSize() { return failure_.Note(ring_.GetTotalSize()); }
    uint32_t* GetQueueBuffer();
    MString GetErrorText() const { return failure_.GetText(); }

private:
    common::RecordRing ring_{common::kPlainRing};
    QueueFailure failure_{"s_CBaseQueue"};
};

// Between the threads of the program. A time-out in milliseconds of 0 tries once, a negative one waits
// without end. A wait also ends, as if timed out, when the queue is closed or the thread is asked to stop.
class s_CLocalMtxQueue {
public:
    // The size of the data, at least 2048 bytes. An open queue is closed first.
    int Create(uint32_t size) { return failure_.Note(queue_.Create(size)); }
    // Returns when nobody is inside any more.
    void Close() { queue_.Close(); }

    int Put(common::Bytes data, int millis);
    int Put2(common::Bytes part1, common::Bytes part2, int millis);
    int Put3(common::Bytes part1, common::Bytes part2, common::Bytes part3, int millis);
    int Get(common::MutableBytes buffer, int millis);
    // Cut each buffer to the part received.
    int Get2(common::MutableBytes& part1, common::MutableBytes& part2, int millis);
    int Get3(common::MutableBytes& part1, common::MutableBytes& part2, common::MutableBytes& part3,
             int millis);

    bool HasData() { return queue_.HasData(); }
    int Clear() { return failure_.Note(queue_.Clear()); }
    int GetUsedPercent() { return failure_.Note(queue_.GetUsedPercent()); }
    MString GetErrorText() const { return failure_.GetText(); }

private:
    platform::RecordQueue queue_{common::kPlainRing};
    QueueFailure failure_{"s_CLocalMtxQueue"};
};

}  // namespace transcoder
