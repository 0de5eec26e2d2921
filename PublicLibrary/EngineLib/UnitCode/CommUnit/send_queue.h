// What a link has still to send, in blocks of the engine's pool. Short messages share a block. For one thread
// at a time.
#pragma once

#include <memory>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/block_pool.h"

namespace engine {

// Returns a block to its pool.
struct BlockReturner {
    void operator()(MBlockPool::Block* block) const { pool->Free(block); }

    MBlockPool* pool = nullptr;
};
using PoolBlock = std::unique_ptr<MBlockPool::Block, BlockReturner>;

// Null when the pool can't grow.
inline PoolBlock TakeBlock(MBlockPool& pool) { return {pool.Alloc(), BlockReturner{&pool}}; }

constexpr uint32_t RoundedUpToBlocks(uint32_t bytes) {
    return (bytes + MBlockPool::kBlockBytes - 1) / MBlockPool::kBlockBytes * MBlockPool::kBlockBytes;
}

class SendQueue {
public:
    uint32_t GetBytes() const { return bytes_; }

    // Queues all of the data, or nothing of it: false when the pool can't grow.
    bool Append(MBlockPool& pool, common::Bytes data);
    // The oldest bytes, as many as lie together; none only when the queue is empty.
    common::Bytes Front() const;
    // Of the bytes that Front gives.
    void Drop(uint32_t count);

private:
    std::vector<PoolBlock> blocks_;
    // Of the first block.
    uint32_t droppedBytes_ = 0;
    uint32_t bytes_ = 0;
};

}  // namespace engine
