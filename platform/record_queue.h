// A queue of records between the threads of one program. Any of them may put and get, and wait for room or
// for a record. Waits are in real time and end early when the queue is closed or the thread is asked to stop.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>

#include "common/record_ring.h"
#include "platform/threads.h"

namespace platform {

// The most recent failure of a queue, kept as numbers until somebody asks for its text. Any thread may note
// one.
class LastRingFailure {
public:
    struct Noted {
        common::RingResult result;
        // The caller's own number for where it happened.
        int place = 0;
    };

    // Keeps a failure and gives the result's value.
    int Note(const common::RingResult& result, int place = 0) {
        if (result.value < 0) {
            std::lock_guard lock(lock_);
            last_ = {result, place};
        }
        return result.value;
    }
    Noted Get() const {
        std::lock_guard lock(lock_);
        return last_;
    }

private:
    mutable std::mutex lock_;
    Noted last_;
};

class RecordQueue {
public:
    explicit RecordQueue(const common::RingLayout& layout) : ring_(layout) {}
    ~RecordQueue() { Close(); }

    // An open queue is closed first, with all that it holds.
    common::RingResult Create(uint32_t dataSize);
    // Ends all waits and returns when nobody is inside any more.
    void Close();
    // Ends all waits and refuses whatever comes, without waiting for anybody.
    void WakeAll();

    // Parts and results are those of the ring. A time-out of 0 tries once, kForever waits without end; a wait
    // that ends without success gives the result of a full or an empty ring.
    common::RingResult Put(std::span<const common::Bytes> parts, int millis);
    common::RingResult Get(std::span<common::MutableBytes> buffers, int millis);
    // Put and Get with each part as an argument of its own.
    template <class... Parts>
    common::RingResult PutParts(int millis, Parts... parts) {
        const common::Bytes list[] = {parts...};
        return Put(list, millis);
    }
    template <class... Buffers>
    common::RingResult GetParts(int millis, Buffers&... buffers) {
        common::MutableBytes list[] = {buffers...};
        const common::RingResult result = Get(list, millis);
        const common::MutableBytes* received = list;
        ((buffers = *received++), ...);
        return result;
    }

    common::RingResult Clear();
    bool HasData();
    common::RingResult GetUsedPercent();
    uint32_t GetCount();
    common::RingResult GetTotalSize();
    // Null while it is closed.
    uint32_t* GetBlock();

private:
    // Those who put, or those who get. The sides work at the same time, so each has its own cache lines.
    struct alignas(64) Side {
        // Costs a system call only when somebody may sleep.
        void Wake() {
            if (wakeWanted.exchange(false)) event.Set();
        }

        std::mutex lock;
        // Inside an operation without holding the lock.
        int waiting = 0;
        Event event;
        std::atomic<bool> wakeWanted = false;
    };

    template <class Attempt>
    common::RingResult Repeat(Side& own, Side& other, int32_t miss, int millis, Attempt attempt);
    template <class Attempt>
    common::RingResult Wait(Side& side, std::unique_lock<std::mutex>& lock, const common::RingResult& missed,
                            int millis, Attempt attempt);

    // Locked in this order when both are.
    Side writers_;
    Side readers_;
    std::unique_ptr<uint32_t[]> block_;
    common::RecordRing ring_;
};

}  // namespace platform
