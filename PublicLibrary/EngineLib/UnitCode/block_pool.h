// Buffers of 8192 bytes for receiving and sending. The pool grows by chunks of 256 blocks and keeps them, so
// that a busy server leaves the heap alone; the block freed last is handed out first. Any thread may take and
// return blocks, but not beside Init and Destroy. A block is used by one thread at a time.
#pragma once

#include <array>
#include <memory>
#include <mutex>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/bytes.h"

namespace engine {

constexpr Result kNullBlock = Failure(0x80028000);
constexpr Result kPoolDamaged = Failure(0x80038000);
constexpr Result kBlockDamaged = Failure(0x80048000);
constexpr Result kBlockOverfull = Failure(0x80058000);
constexpr Result kBeyondUsedLength = -1;

class MBlockPool {
public:
    static constexpr uint32_t kBlockBytes = 8192;
    static constexpr uint32_t kChunkBlocks = 256;
    static constexpr uint32_t kMaxChunks = 1024;

    struct Block {
        uint32_t headGuard;
        bool isTaken;
        // Null in a block just handed out, and its owner's to chain blocks with.
        Block* next;
        uint8_t* data;
        uint16_t usedLength;
        uint32_t endGuard;
    };

    MBlockPool();
    ~MBlockPool();

    // Before Init and after Destroy the pool counts as damaged. Blocks that are still out go with either.
    void Init();
    // 0; anything else for a damaged pool, which is left as it is.
    uint32_t Destroy();

    // An empty block; null when the pool is damaged or can't grow.
    Block* Alloc();
    // 0 or an error. A damaged block stays out, and one that is free already counts as damaged.
    Result Free(Block* block);

    // Overwrites or appends as much as fits: the number of bytes, or an error.
    static Result Write(Block* block, uint32_t position, common::Bytes source);
    // Copies as much as is used and fits.
    static Result Read(const Block* block, uint32_t position, common::MutableBytes destination);

    uint32_t GetFreeCount() const;
    uint32_t GetUsedCount() const;
    uint32_t GetChunkCount() const;

private:
    struct Chunk;

    bool IsSound() const;
    bool AddChunk();
    void Reset();

    uint32_t headGuard_ = 0;
    mutable std::mutex mutex_;
    Block* firstFree_ = nullptr;
    uint32_t usedCount_ = 0;
    uint32_t chunkCount_ = 0;
    std::array<std::unique_ptr<Chunk>, kMaxChunks> chunks_;
    uint32_t endGuard_ = 0;
};

}  // namespace engine
