// A first-in first-out ring of records in a flat block of memory. The block holds all state, so that another
// ring can open it. A record has one to four parts and stays whole, also across the ring's end.
//
// One thread may write while another one reads. All else needs the caller's lock: a second writer or reader,
// and Create, Open, Detach and Clear beside anything.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>
#include <string>

#include "common/bytes.h"

namespace common {

// The places where an operation can fail. Code and message of each stand in record_ring.cpp.
enum class RingCheck : uint8_t {
    kNone,
    kNullBlock,
    kBlockTooSmall,
    kBlockTooLarge,
    kNoMemory,
    kNoMark,
    kBlockPositions,
    kNotInitialised,
    kClosed,
    kReadArgument,
    kReadClosed,
    kReadPositions,
    kRecordHead,
    kPartTable,
    kPartSum,
    kReadBuffer,
    kWriteArgument,
    kWriteClosed,
    kWritePart,
    kRecordTooLarge,
    kWritePositions,
    kNoRoom,
};

constexpr int32_t kRingClosed = -2;
constexpr int32_t kRingDamaged = -3;
constexpr int32_t kRingNoRoom = -8;

struct RingResult {
    // A record's length; 0 when there was none, and for other successes; a negative code on failure.
    int32_t value = 0;
    RingCheck failed = RingCheck::kNone;
    // What the message names.
    std::array<int64_t, 3> numbers{};

    static RingResult Failure(RingCheck check, std::array<int64_t, 3> numbers = {});
    std::string Message() const;
};

// Where the fields of a block's header lie, in 32-bit words. The mark is the first; 0 stands for no counter.
struct RingLayout {
    uint8_t headerWords;
    uint8_t write;
    uint8_t size;
    uint8_t read;
    uint8_t writtenCount = 0;
    uint8_t readCount = 0;

    constexpr uint32_t HeaderSize() const { return headerWords * sizeof(uint32_t); }
};
inline constexpr RingLayout kPlainRing{4, 1, 2, 3};
inline constexpr RingLayout kCountingRing{6, 1, 3, 4, 2, 5};

constexpr uint32_t kMinRingData = 2048;
constexpr uint32_t kMaxRingBlock = 0x7FFFFFFF;

class RecordRing {
public:
    explicit RecordRing(const RingLayout& layout) : layout_(layout) {}

    // Formats a block of so many bytes, or opens one that was formatted before. The block stays the caller's.
    RingResult Create(uint32_t* block, size_t blockSize);
    RingResult Open(uint32_t* block);
    void Detach() { block_ = nullptr; }
    bool IsOpen() const { return block_ != nullptr; }
    uint32_t* GetBlock() const { return block_; }
    uint32_t HeaderSize() const { return layout_.HeaderSize(); }
    uint32_t GetBlockSize() const { return HeaderSize() + size_; }
    // The block's size as a result: a failure without a block.
    RingResult GetTotalSize() const;

    // Gives the length that the record's head holds: with several parts it counts their table.
    RingResult Write(std::span<const Bytes> parts);
    // Copies the oldest record into the buffers, one for each part, and cuts each buffer to its part. A zero
    // byte follows a part that leaves room for it. A record that doesn't fit the buffers stays.
    RingResult Read(std::span<MutableBytes> buffers);
    RingResult Peek(std::span<MutableBytes> buffers) const;

    RingResult Clear();
    bool HasData() const { return IsOpen() && Load(layout_.read) != Load(layout_.write); }
    RingResult GetUsedPercent() const;
    // The records held; only of a layout with counters.
    uint32_t GetCount() const;

private:
    struct PartTable;

    // Each side publishes its position only after the bytes are in place, or copied out.
    uint32_t Load(int word) const { return std::atomic_ref(block_[word]).load(std::memory_order_acquire); }
    void Store(int word, uint32_t value) {
        std::atomic_ref(block_[word]).store(value, std::memory_order_release);
    }
    void CountOne(int word) {
        if (word != 0) Store(word, Load(word) + 1);
    }
    // Copy at a position, across the ring's end when need be, and move the position behind.
    void CopyIn(uint32_t& position, Bytes bytes);
    void CopyOut(uint32_t& position, MutableBytes bytes) const;
    void Advance(uint32_t& position, size_t length) const;

    // Checks the oldest record: gives its length, its parts and the position of their bytes.
    RingResult FindRecord(PartTable& table, uint32_t& position) const;
    RingResult CopyRecord(std::span<MutableBytes> buffers, uint32_t& position) const;

    const RingLayout layout_;
    uint32_t* block_ = nullptr;
    uint8_t* data_ = nullptr;
    uint32_t size_ = 0;
};

}  // namespace common
