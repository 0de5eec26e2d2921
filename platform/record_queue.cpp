#include "platform/record_queue.h"

#include <algorithm>
#include <chrono>

#include "platform/report.h"

namespace platform {

using common::RingCheck;
using common::RingResult;

namespace {

// A signal may wake a writer whose record still has no room while another's would fit: after this time all
// look again.
constexpr std::chrono::milliseconds kLongestSleep{200};

}  // namespace

RingResult RecordQueue::Create(uint32_t dataSize) {
    if (dataSize < common::kMinRingData)
        return RingResult::Failure(RingCheck::kBlockTooSmall, {dataSize, common::kMinRingData});
    Close();
    const size_t size = size_t{ring_.HeaderSize()} + dataSize;
    std::scoped_lock lock(writers_.lock, readers_.lock);
    block_.reset(new (std::nothrow) uint32_t[size / sizeof(uint32_t) + 1]);
    if (!block_) return RingResult::Failure(RingCheck::kNoMemory, {static_cast<int64_t>(size), ENOMEM});
    return ring_.Create(block_.get(), size);
}

void RecordQueue::Close() {
    WakeAll();
    for (Side* side : {&writers_, &readers_}) {
        std::unique_lock lock(side->lock);
        while (side->waiting > 0) {
            lock.unlock();
            Yield();
            lock.lock();
        }
    }
    block_.reset();
}

void RecordQueue::WakeAll() {
    std::scoped_lock lock(writers_.lock, readers_.lock);
    ring_.Detach();
    writers_.event.Set();
    readers_.event.Set();
}

RingResult RecordQueue::Put(std::span<const common::Bytes> parts, int millis) {
    return Repeat(writers_, readers_, common::kRingNoRoom, millis, [&] { return ring_.Write(parts); });
}

RingResult RecordQueue::Get(std::span<common::MutableBytes> buffers, int millis) {
    return Repeat(readers_, writers_, 0, millis, [&] { return ring_.Read(buffers); });
}

// Whoever touches the queue without the lock counts as waiting, so that Close knows when all have left.
template <class Attempt>
RingResult RecordQueue::Repeat(Side& own, Side& other, int32_t miss, int millis, Attempt attempt) {
    std::unique_lock lock(own.lock);
    RingResult result = attempt();
    if (result.value == miss && millis != 0) result = Wait(own, lock, result, millis, attempt);
    if (result.value > 0) other.Wake();
    if (result.value == common::kRingDamaged) {
        ++own.waiting;
        lock.unlock();
        Report(Severity::kError, &own == &writers_ ? "write Queue ErrConfusion" : "Read Queue ErrConfusion");
        Clear();
        lock.lock();
        --own.waiting;
    }
    return result;
}

template <class Attempt>
RingResult RecordQueue::Wait(Side& side, std::unique_lock<std::mutex>& lock, const RingResult& missed,
                             int millis, Attempt attempt) {
    using Clock = std::chrono::steady_clock;
    const auto end = millis < 0 ? Clock::time_point::max() : Clock::now() + std::chrono::milliseconds(millis);
    ++side.waiting;
    RingResult result;
    for (;;) {
        // Before the attempt, so that whoever changes the ring after it knows.
        side.wakeWanted.exchange(true);
        result = attempt();
        const auto now = Clock::now();
        if (result.value != missed.value || now >= end || StopRequested()) break;
        const auto sleep = std::min(std::chrono::ceil<std::chrono::milliseconds>(end - now), kLongestSleep);
        lock.unlock();
        side.event.Wait(static_cast<int>(sleep.count()));
        lock.lock();
    }
    // Several signals may have become one.
    if (--side.waiting > 0) side.event.Set();
    return result.value == common::kRingClosed ? missed : result;
}

RingResult RecordQueue::Clear() {
    std::scoped_lock lock(writers_.lock, readers_.lock);
    writers_.Wake();
    return ring_.Clear();
}

bool RecordQueue::HasData() {
    std::lock_guard lock(readers_.lock);
    return ring_.HasData();
}

RingResult RecordQueue::GetUsedPercent() {
    std::lock_guard lock(readers_.lock);
    return ring_.GetUsedPercent();
}

uint32_t RecordQueue::GetCount() {
    std::lock_guard lock(readers_.lock);
    return ring_.GetCount();
}

RingResult RecordQueue::GetTotalSize() {
    std::lock_guard lock(readers_.lock);
    return ring_.GetTotalSize();
}

uint32_t* RecordQueue::GetBlock() {
    std::lock_guard lock(readers_.lock);
    return ring_.GetBlock();
}

}  // namespace platform
