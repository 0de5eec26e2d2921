/*
 * Runs both queues against rings of the smallest size, so that a single record can fill one, and
 * checks results, error texts and the raw words of the ring. The base queue is tested on a block
 * that two objects share, the local one with threads that wait in Put or Get while the main thread
 * serves or ends the queue. The case without events runs on a manual clock, which lets it compare
 * sleeping times exactly.
 */
#include "PublicLibrary/EngineLib/UnitCode/DataStruct/queue.h"

#include <gmock/gmock.h>

#include "PublicLibrary/EngineLib/UnitCode/test_threads.h"
#include "platform/clock.h"

namespace engine {
namespace {

using common::Bytes;
using common::BytesOf;
using common::MutableBytes;
using common::TextOf;

// With its 4-byte head this takes 2047 of the 2048 data bytes, so not even one more byte can
// follow it. One character more is refused for its length.
const std::string kLargest(2043, 'x');

// The call under test is an argument and so has run before the body; the text read here is the one
// it left behind.
template <class Queue>
void ExpectFailure(Queue& queue, int result, int code, const char* text) {
    EXPECT_EQ(result, code) << text;
    EXPECT_STREQ(queue.GetErrorText().GetBuffer(), text);
}

TEST(BaseQueue, CountsItsRecordsInABlockThatAnotherQueueCanAttach) {
    // 518 words: 24 bytes of header and 2048 of data.
    uint32_t block[2072 / 4];
    s_CBaseQueue writer, reader;
    ASSERT_EQ(writer.Create(block, sizeof(block)), 0);
    const Bytes pieces[] = {BytesOf("first"), BytesOf("another")};
    // 12 bytes of table, 5 for "first" and 7 for "another". The read below gives 12, since it
    // leaves out the table.
    EXPECT_EQ(writer.PutMulti(pieces), 24);
    EXPECT_EQ(writer.Put(BytesOf("0123456789")), 10);

    ASSERT_EQ(reader.Attach(block), 0);
    uint8_t first[10], second[10];
    MutableBytes buffers[] = {first, second};
    EXPECT_EQ(reader.GetMulti(buffers), 12);
    EXPECT_EQ(TextOf(buffers[1]), "another");
    // The read cut buffers[0] to 5 bytes, so the peek gets the whole array again. It must leave
    // the record in place for the Get below.
    EXPECT_EQ(reader.Peek(first), 10);
    EXPECT_EQ(reader.GetCount(), 1u);
    // After the mark come the write position 42 (4 + 24 for the first record, 4 + 10 for the
    // second), 2 records put, the data size, the read position 28 and 1 record taken. The count is
    // the difference, 2 - 1.
    EXPECT_THAT(std::span(block, 6), testing::ElementsAre(0x43515545, 42, 2, 2048, 28, 1));
    EXPECT_EQ(reader.GetTotalSize(), 2072);

    EXPECT_EQ(reader.Get(first), 10);
    EXPECT_TRUE(writer.IsEmpty());
}

TEST(BaseQueue, NamesTheCheckThatFailed) {
    // Zeroed, so that Attach can't meet a valid mark left on the stack by chance.
    uint32_t block[2072 / 4] = {};
    uint8_t small[4];
    s_CBaseQueue queue;
    EXPECT_EQ(queue.GetErrorText(), "");
    ExpectFailure(queue, queue.Attach(block), -9,
                  "s_CBaseQueue.cpp-578:输入的数据指针不是队列，或还没初始化");
    ExpectFailure(queue, queue.Create(block, 2071), -4,
                  "s_CBaseQueue.cpp-539:初始化数据长度[2071]不得小于2072");
    ExpectFailure(queue, queue.Get(small), -2, "s_CBaseQueue.cpp-200:队列已经关闭或没有打开不能操作");
    ExpectFailure(queue, queue.GetUsedPercent(), -2, "s_CBaseQueue.cpp-709:队列已经关闭或没有打开不能操作");
    ExpectFailure(queue, queue.GetTotalSize(), -1, "s_CBaseQueue.cpp-610:队列已经关闭或初始化,不能操作");
    EXPECT_EQ(queue.GetQueueMemory(), nullptr);
    EXPECT_EQ(queue.GetErrorText(), "s_CBaseQueue.cpp-629:队列已经关闭或初始化,不能操作");

    ASSERT_EQ(queue.Create(block, sizeof(block)), 0);
    ExpectFailure(queue, queue.Put(BytesOf(kLargest + "x")), -7,
                  "s_CBaseQueue.cpp-350:写入长度2044不能大于等于65504或2044");
    EXPECT_EQ(queue.Put(BytesOf(kLargest)), 2043);
    ExpectFailure(queue, queue.Get(small), -4, "s_CBaseQueue.cpp-268:读第1个数据缓冲区过小或地址错误");
}

TEST(LocalQueue, NamesItselfOnlyForItsOwnChecks) {
    s_CLocalMtxQueue queue;
    ExpectFailure(queue, queue.Create(2047, true), -4,
                  "s_CLocalMtxQueue.cpp-291:初始化数据长度[2047]不得小于2048");
    // The refused Create left the queue closed, so even a wait without end must return at once.
    ExpectFailure(queue, queue.Put(BytesOf("a"), -1), -2,
                  "s_CLocalMtxQueue.cpp-482:队列已经关闭或没有打开不能操作");
    ASSERT_EQ(queue.Create(2048, true), 0);
    EXPECT_EQ(queue.GetTotalSize(), 2072);
    EXPECT_EQ(queue.Put(BytesOf(kLargest), 0), 2043);
    // Nobody takes the large record, so the 5 ms run out. The failure comes from the ring, whose
    // texts carry the other class name.
    ExpectFailure(queue, queue.Put(BytesOf("a"), 5), -8, "s_CBaseQueue.cpp-377:没有足够的空间");
}

TEST(LocalQueue, HandsPiecesToAWaitingGetter) {
    s_CLocalMtxQueue queue;
    ASSERT_EQ(queue.Create(2048, true), 0);
    const WaitingThread getter([&] {
        uint8_t bytes[3][8];
        MutableBytes first = bytes[0], second = bytes[1], third = bytes[2];
        EXPECT_EQ(queue.Get3(first, second, third, -1), 6);
        EXPECT_THAT((std::array{TextOf(first), TextOf(second), TextOf(third)}),
                    testing::ElementsAre("a", "bb", "ccc"));
    });
    // 12 bytes of table and 6 of data, while the getter counts just the 6.
    EXPECT_EQ(queue.Put3(BytesOf("a"), BytesOf("bb"), BytesOf("ccc"), 0), 18);
}

TEST(LocalQueue, EndsAllWaitsWhenItIsWokenClosedOrDestroyed) {
    using Queue = std::unique_ptr<s_CLocalMtxQueue>;
    // The plus turns each lambda into a plain function pointer; without it the three would have
    // different types and couldn't share one list.
    for (const auto end : {+[](Queue& queue) { queue->WakeAll(); }, +[](Queue& queue) { queue->Close(); },
                           +[](Queue& queue) { queue.reset(); }}) {
        Queue full = std::make_unique<s_CLocalMtxQueue>(), empty = std::make_unique<s_CLocalMtxQueue>();
        for (const Queue* queue : {&full, &empty}) ASSERT_EQ((*queue)->Create(2048, true), 0);
        ASSERT_EQ(full->Put(BytesOf(kLargest), 0), 2043);
        uint8_t buffer[8];
        // Refers to the queue itself and not to the unique_ptr, which the third way of ending
        // resets while this thread may still be inside.
        const WaitingThread putter([&queue = *full] { EXPECT_EQ(queue.Put(BytesOf("a"), -1), -8); });
        const WaitingThread getter([&buffer, &queue = *empty] { EXPECT_EQ(queue.Get(buffer, -1), 0); });
        end(full);
        end(empty);
    }
}

TEST(LocalQueue, WithoutEventsSleepsOnceAndGivesUp) {
    const platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    s_CLocalMtxQueue queue;
    ASSERT_EQ(queue.Create(2048, false), 0);
    for (const auto& [millis, slept] : {std::pair{0, 0u}, {30, 30u}, {5000, 200u}, {-1, 200u}}) {
        const uint64_t start = platform::TickMillis();
        uint8_t buffer[8];
        EXPECT_EQ(queue.Get(buffer, millis), 0);
        EXPECT_EQ(queue.Put(BytesOf(kLargest), millis), 2043);
        EXPECT_EQ(queue.Put(BytesOf("a"), millis), -8);
        // Two calls of each round have to wait, the Get from the empty queue and the Put into the
        // full one. The Put between them fits at once.
        EXPECT_EQ(platform::TickMillis() - start, 2 * slept) << millis;
        // Takes the large record out, or the next round's Get would find data and not sleep.
        queue.Clear();
    }
}

TEST(LocalQueue, CountsRightAfterDamage) {
    s_CLocalMtxQueue queue;
    ASSERT_EQ(queue.Create(2048, true), 0);
    for (int i = 0; i < 3; ++i) queue.Put2(BytesOf("a"), BytesOf("b"), 0);
    // The header is 24 bytes, or 6 words, so word 6 is the head of the oldest record.
    constexpr int kFirstRecordHead = 6;
    queue.GetQueueMemory()[kFirstRecordHead] = 0;
    uint8_t buffer[8];
    ExpectFailure(queue, queue.Get(buffer, 0), -3, "s_CBaseQueue.cpp-237:队列混乱读入数据头错误");
    EXPECT_TRUE(queue.IsEmpty());
    queue.Put(BytesOf("a"), 0);
    // The three records lost with the damage must be gone from the count too, or it would be 4
    // here.
    EXPECT_EQ(queue.GetCount(), 1u);
}

}  // namespace
}  // namespace engine
