/*
 * Hands out blocks from a linked list of free ones and makes a new chunk when the list is empty.
 * The mutex covers the list and the counts; the guard words of the pool are looked at before it is
 * taken. Write and Read are static and work on the block alone, without the lock, which is why a
 * block has guards of its own. Init has to come first, since the guards are zero until then.
 */
#include "PublicLibrary/EngineLib/UnitCode/block_pool.h"

#include <algorithm>
#include <new>

namespace engine {

namespace {

// "POOL" and "STOP" in memory.
constexpr uint32_t kHeadWord = 0x4C4F4F50;
constexpr uint32_t kEndWord = 0x504F5453;

bool HasGuards(const MBlockPool::Block& block) {
    return block.headGuard == kHeadWord && block.endGuard == kEndWord;
}

// The guards come before the length, which means nothing in a damaged block. An empty span without
// an address is refused as well.
Result CheckCopy(const MBlockPool::Block* block, const void* buffer) {
    if (!block || !buffer) return kNullBlock;
    if (!HasGuards(*block)) return kBlockDamaged;
    return block->usedLength > MBlockPool::kBlockBytes ? kBlockOverfull : kSuccess;
}

}  // namespace

struct MBlockPool::Chunk {
    Block blocks[kChunkBlocks];
    uint8_t data[kChunkBlocks][kBlockBytes];
};

// Defined here, as is the destructor, because the unique_ptrs need the complete Chunk.
MBlockPool::MBlockPool() = default;

MBlockPool::~MBlockPool() = default;

bool MBlockPool::IsSound() const { return headGuard_ == kHeadWord && endGuard_ == kEndWord; }

// Frees the chunks and with them every block, so the list that points into them must be emptied
// too.
void MBlockPool::Reset() {
    chunks_ = {};
    firstFree_ = nullptr;
    usedCount_ = chunkCount_ = headGuard_ = endGuard_ = 0;
}

void MBlockPool::Init() {
    Reset();
    headGuard_ = kHeadWord;
    endGuard_ = kEndWord;
}

uint32_t MBlockPool::Destroy() {
    // The difference can't be 0 here, so it serves as the error: a guard with only bit 2 flipped
    // gives 4.
    if (headGuard_ != kHeadWord) return headGuard_ ^ kHeadWord;
    if (endGuard_ != kEndWord) return endGuard_ ^ kEndWord;
    Reset();
    return 0;
}

// The caller holds the mutex. At most 1024 * 256 = 262144 blocks come about, with 2 GiB of data.
bool MBlockPool::AddChunk() {
    Chunk* const chunk = chunkCount_ < kMaxChunks ? new (std::nothrow) Chunk() : nullptr;
    if (!chunk) return false;
    chunks_[chunkCount_++].reset(chunk);
    // Runs backwards, so that block 0 ends up at the head of the list and goes out first.
    for (uint32_t i = kChunkBlocks; i-- > 0;) {
        chunk->blocks[i] = {kHeadWord, false, firstFree_, chunk->data[i], 0, kEndWord};
        firstFree_ = &chunk->blocks[i];
    }
    return true;
}

MBlockPool::Block* MBlockPool::Alloc() {
    if (!IsSound()) return nullptr;
    std::lock_guard lock(mutex_);
    if (!firstFree_ && !AddChunk()) return nullptr;
    Block* const block = firstFree_;
    firstFree_ = block->next;
    ++usedCount_;
    block->isTaken = true;
    block->next = nullptr;
    block->usedLength = 0;
    return block;
}

Result MBlockPool::Free(Block* block) {
    if (!block) return kNullBlock;
    if (!IsSound()) return kPoolDamaged;
    std::lock_guard lock(mutex_);
    // Tested under the lock, so that of two threads freeing the same block only one succeeds. A
    // block put on the list twice would be handed to two owners.
    if (!HasGuards(*block) || !block->isTaken) return kBlockDamaged;
    block->isTaken = false;
    block->next = firstFree_;
    firstFree_ = block;
    --usedCount_;
    return 0;
}

Result MBlockPool::Write(Block* block, uint32_t position, common::Bytes source) {
    if (const Result result = CheckCopy(block, source.data()); Failed(result)) return result;
    if (position > block->usedLength) return kBeyondUsedLength;
    // The position is at most usedLength, and that at most 8192, so the subtraction can't wrap. At
    // position 5, 8187 of 10000 bytes are taken.
    const size_t count = std::min<size_t>(kBlockBytes - position, source.size());
    std::copy_n(source.data(), count, block->data + position);
    // Overwriting in the middle must not shorten the block: 1 byte at position 1 of 5 used leaves
    // 5.
    block->usedLength = std::max(block->usedLength, static_cast<uint16_t>(position + count));
    return static_cast<Result>(count);
}

Result MBlockPool::Read(const Block* block, uint32_t position, common::MutableBytes destination) {
    if (const Result result = CheckCopy(block, destination.data()); Failed(result)) return result;
    if (position > block->usedLength) return 0;
    const size_t count = std::min<size_t>(block->usedLength - position, destination.size());
    std::copy_n(block->data + position, count, destination.data());
    return static_cast<Result>(count);
}

uint32_t MBlockPool::GetFreeCount() const {
    std::lock_guard lock(mutex_);
    // Not counted separately: 2 chunks with 257 blocks out leave 512 - 257 = 255.
    return chunkCount_ * kChunkBlocks - usedCount_;
}

uint32_t MBlockPool::GetUsedCount() const {
    std::lock_guard lock(mutex_);
    return usedCount_;
}

uint32_t MBlockPool::GetChunkCount() const {
    std::lock_guard lock(mutex_);
    return chunkCount_;
}

}  // namespace engine
