// First-in first-out queues of records of one to four pieces. Operations give a positive length; 0 for
// nothing to read and for other successes; or a code from -1 to -9, whose text GetErrorText then has. A
// record that does not fit the buffers stays, and a zero byte follows a piece that leaves room for it. The
// drivers themselves use s_CLocalMtxQueue; s_CBaseQueue is for callers outside.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/mstring.h"
#include "common/record_ring.h"
#include "platform/record_queue.h"

namespace engine {

using QueueWriteList = std::span<const common::Bytes>;
// A read cuts each buffer to the piece received: renew them before the next one.
using QueueReadList = std::span<common::MutableBytes>;

// Works in a block of the caller's, which another queue may have formatted. One thread may put while another
// one gets; all else needs the caller's lock.
class s_CBaseQueue {
public:
    // At least 2072 bytes, 24 of them for the header.
    int Create(uint32_t* block, uint32_t size) { return failure_.Note(ring_.Create(block, size)); }
    int Attach(uint32_t* block) { return failure_.Note(ring_.Open(block)); }
    void Close() { ring_.Detach(); }
    int Clear() { return failure_.Note(ring_.Clear()); }

    int Put(common::Bytes data) { return PutMulti({&data, 1}); }
    // With several pieces the length counts the 12 bytes of their table.
    int PutMulti(QueueWriteList pieces) { return failure_.Note(ring_.Write(pieces)); }
    int Get(common::MutableBytes buffer) { return GetMulti({&buffer, 1}); }
    int GetMulti(QueueReadList buffers) { return failure_.Note(ring_.Read(buffers)); }
    int Peek(common::MutableBytes buffer) { return PeekMulti({&buffer, 1}); }
    int PeekMulti(QueueReadList buffers) { return failure_.Note(ring_.Peek(buffers)); }

    uint32_t GetCount() const { return ring_.GetCount(); }
    bool IsEmpty() const { return !ring_.HasData(); }
    int GetTotalSize() { return failure_.Note(ring_.GetTotalSize()); }
    uint32_t* GetQueueMemory();
    int GetUsedPercent();
    MString GetErrorText() const;

private:
    common::RecordRing ring_{common::kCountingRing};
    platform::LastRingFailure failure_;
};

// Between any threads of a driver. A time-out in milliseconds of 0 tries once, a negative one waits without
// end. A wait also ends, as if timed out, when the queue is closed or the thread is asked to stop. A damaged
// ring is emptied by whoever meets it.
class s_CLocalMtxQueue {
public:
    ~s_CLocalMtxQueue();

    // At least 2048 bytes of data; an open queue is closed first. Without events a call that would have to
    // wait sleeps once, for 200 ms at most, and does not look again.
    int Create(uint32_t dataSize, bool useEvents);
    // Ends all waits; the queue counts as closed.
    void WakeAll() { queue_.WakeAll(); }
    // Ends all waits, and frees the memory when nobody is inside any more.
    void Close() { queue_.Close(); }
    int Clear();

    int Put(common::Bytes data, int millis) { return PutPieces(millis, data); }
    int Put2(common::Bytes first, common::Bytes second, int millis) {
        return PutPieces(millis, first, second);
    }
    int Put3(common::Bytes first, common::Bytes second, common::Bytes third, int millis) {
        return PutPieces(millis, first, second, third);
    }
    int Get(common::MutableBytes buffer, int millis) { return GetPieces(millis, buffer); }
    // Cut each buffer to the piece received.
    int Get2(common::MutableBytes& first, common::MutableBytes& second, int millis) {
        return GetPieces(millis, first, second);
    }
    int Get3(common::MutableBytes& first, common::MutableBytes& second, common::MutableBytes& third,
             int millis) {
        return GetPieces(millis, first, second, third);
    }

    uint32_t GetCount() { return queue_.GetCount(); }
    bool IsEmpty() { return !queue_.HasData(); }
    int GetTotalSize() { return failure_.Note(queue_.GetTotalSize()); }
    uint32_t* GetQueueMemory();
    int GetUsedPercent();
    MString GetErrorText() const;

private:
    template <class... Pieces>
    int PutPieces(int millis, Pieces... pieces) {
        const platform::Visitors::Visit visit(visitors_);
        return Conclude(queue_.PutParts(usesEvents_ ? millis : 0, pieces...), millis);
    }
    template <class... Buffers>
    int GetPieces(int millis, Buffers&... buffers) {
        const platform::Visitors::Visit visit(visitors_);
        return Conclude(queue_.GetParts(usesEvents_ ? millis : 0, buffers...), millis);
    }
    int Conclude(const common::RingResult& result, int millis);

    platform::RecordQueue queue_{common::kCountingRing};
    platform::LastRingFailure failure_;
    platform::Visitors visitors_;
    std::atomic<bool> usesEvents_ = false;
};

}  // namespace engine
