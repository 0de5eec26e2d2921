/*
 * Checks the pool through its counts and the identity of the blocks it gives, and the copying
 * through lengths and contents. Damage is made by changing guard words directly and undone
 * afterwards, so that the same block or pool can go on being used. The last test has two threads
 * take and return blocks at once.
 */
#include "PublicLibrary/EngineLib/UnitCode/block_pool.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

namespace engine {
namespace {

using common::BytesOf;
using Block = MBlockPool::Block;

class BlockPool : public testing::Test {
protected:
    // Without Init the pool counts as damaged and Alloc gives null.
    BlockPool() { pool_.Init(); }

    MBlockPool pool_;
    // The zeros end the text that a test reads into it.
    uint8_t buffer_[16] = {};
};

TEST_F(BlockPool, GrowsByChunksAndReusesTheBlockFreedLast) {
    std::set<uint8_t*> areas;
    // The set drops duplicates, so 256 entries mean 256 separate data areas.
    for (int i = 0; i < 256; ++i) areas.insert(pool_.Alloc()->data);
    EXPECT_EQ(areas.size(), 256u);
    EXPECT_EQ(pool_.GetFreeCount(), 0u);
    Block* const block = pool_.Alloc();
    EXPECT_EQ(pool_.GetChunkCount(), 2u);
    EXPECT_EQ(pool_.GetFreeCount(), 255u);

    // Leaves 3 bytes in use, which the next Alloc has to reset.
    MBlockPool::Write(block, 0, BytesOf("old"));
    EXPECT_EQ(pool_.Free(block), 0);
    EXPECT_EQ(pool_.Alloc(), block);
    EXPECT_EQ(block->usedLength, 0);

    EXPECT_EQ(pool_.Destroy(), 0u);
    EXPECT_EQ(pool_.GetChunkCount(), 0u);
    EXPECT_EQ(pool_.Alloc(), nullptr);
}

TEST_F(BlockPool, CopiesWithinTheUsedBytesAndTheBlock) {
    Block* const block = pool_.Alloc();
    // Nothing is used yet, so position 1 would leave a gap.
    EXPECT_EQ(MBlockPool::Write(block, 1, BytesOf("x")), -1);
    EXPECT_EQ(MBlockPool::Write(block, 0, BytesOf("abcd")), 4);
    // Overwrites the "d" and appends the "E", giving "abcDE"; the next write changes only the "b"
    // and keeps the length of 5.
    EXPECT_EQ(MBlockPool::Write(block, 3, BytesOf("DE")), 2);
    EXPECT_EQ(MBlockPool::Write(block, 1, BytesOf("B")), 1);
    EXPECT_EQ(MBlockPool::Read(block, 1, buffer_), 4);
    EXPECT_STREQ(reinterpret_cast<char*>(buffer_), "BcDE");
    EXPECT_EQ(MBlockPool::Read(block, 6, buffer_), 0);

    const std::string large(10000, 'x');
    EXPECT_EQ(MBlockPool::Write(block, 5, BytesOf(large)), 8187);
    // The position equals the used length and is allowed, but no room is left: 0 and not an error.
    EXPECT_EQ(MBlockPool::Write(block, 8192, BytesOf(large)), 0);
    EXPECT_EQ(MBlockPool::Read(block, 0, buffer_), 16);
}

TEST_F(BlockPool, RefusesWhatIsMissingDamagedOrFreeAlready) {
    Block* const block = pool_.Alloc();
    EXPECT_EQ(pool_.Free(nullptr), Failure(0x80028000));
    EXPECT_EQ(MBlockPool::Read(block, 0, {}), Failure(0x80028000));
    EXPECT_EQ(MBlockPool().Free(block), Failure(0x80038000));
    // Stays in place during the loop below, which thus shows that the guards are checked before
    // the length. Free doesn't look at the length and accepts the block later.
    block->usedLength = 8193;
    EXPECT_EQ(MBlockPool::Read(block, 0, buffer_), Failure(0x80058000));
    for (uint32_t* guard : {&block->headGuard, &block->endGuard}) {
        ++*guard;
        EXPECT_EQ(MBlockPool::Write(block, 0, buffer_), Failure(0x80048000));
        EXPECT_EQ(pool_.Free(block), Failure(0x80048000));
        --*guard;
    }
    EXPECT_EQ(pool_.GetUsedCount(), 1u);
    EXPECT_EQ(pool_.Free(block), 0);
    EXPECT_EQ(pool_.Free(block), kBlockDamaged);
    // Had the second Free put the block on the list again, both calls would give the same one.
    EXPECT_NE(pool_.Alloc(), pool_.Alloc());
}

TEST_F(BlockPool, IsNotDestroyedWhenEitherGuardIsDamaged) {
    pool_.Alloc();
    // The first and the last member. The end guard is followed by padding up to the alignment, so
    // it starts one alignment before the end of the object.
    for (const size_t guardOffset : {size_t{0}, sizeof(pool_) - alignof(MBlockPool)}) {
        uint8_t& guard = common::MutableBytesOf(&pool_, sizeof(pool_))[guardOffset];
        guard ^= 4;
        EXPECT_EQ(pool_.Alloc(), nullptr);
        // The flipped bit lies in the lowest byte of the word on a little-endian machine, so the
        // difference is 4.
        EXPECT_EQ(pool_.Destroy(), 4u);
        guard ^= 4;
        EXPECT_EQ(pool_.GetChunkCount(), 1u);
    }
}

TEST_F(BlockPool, NeverGivesABlockToTwoThreads) {
    const auto work = [&](uint8_t mark) {
        for (int i = 0; i < 5000; ++i) {
            Block* const block = pool_.Alloc();
            block->data[0] = mark;
            // Takes the lock between writing and checking the mark, which gives the other thread a
            // chance to interfere.
            ASSERT_GE(pool_.GetUsedCount(), 1u);
            ASSERT_EQ(block->data[0], mark);
            ASSERT_EQ(pool_.Free(block), 0);
        }
    };
    { const std::jthread first(work, 1), second(work, 2); }
    // Both threads have been joined. They held at most two blocks at a time, so one chunk was
    // enough.
    EXPECT_EQ(pool_.GetFreeCount(), 256u);
}

}  // namespace
}  // namespace engine
