/*
 * Checks the queue that lends out resource numbers by playing its caller, first from one thread
 * and then from two. Fresh numbers come out in rising order, returned ones line up behind those
 * still waiting, and a number that is not on loan is refused by an exception.
 */
#include "PublicLibrary/EngineLib/UnitCode/resource_queue.h"

#include <gmock/gmock.h>

#include <thread>

namespace engine {
namespace {

TEST(ResourceQueue, HandsOutTheLongestUnusedNumberAndTakesEachBackOnce) {
    MResourceQueueSt queue;
    ASSERT_EQ(queue.Create(3), kSuccess);
    for (const Result number : {0, 1, 2, kLoopbufEmpty}) EXPECT_EQ(queue.Get(), number);
    queue.Put(1);
    queue.Put(0);
    // The 1 is already back, 3 lies outside 0 to 2, and 0x10002 has in its low 16 bits the 2 that
    // is still taken, so a check of those bits alone would accept it.
    for (const uint32_t number : {1, 3, 0x10002})
        EXPECT_THAT([&] { queue.Put(number); },
                    testing::ThrowsMessage<std::runtime_error>("<MResourceQueueSt>重复资源编号异常"));
    EXPECT_EQ(queue.GetTakenCount(), 1);
    for (const Result number : {1, 0, kLoopbufEmpty}) EXPECT_EQ(queue.Get(), number);
}

TEST(ResourceQueue, RefusesACountThatItsNumbersCannotTellApart) {
    MResourceQueueSt queue;
    for (const uint32_t count : {0, 65537}) {
        // A working queue comes first, to show that the refused count also ends the use of the old
        // numbers.
        ASSERT_EQ(queue.Create(65536), kSuccess);
        EXPECT_EQ(queue.Create(count), kBadArgument);
        EXPECT_EQ(queue.Get(), kNotInitialised);
        EXPECT_EQ(queue.GetTakenCount(), -1);
    }
}

TEST(ResourceQueue, NeverGivesANumberToTwoThreads) {
    MResourceQueueMt queue;
    ASSERT_EQ(queue.Create(2), kSuccess);
    std::atomic<int> owners[2] = {};
    const auto work = [&] {
        for (int i = 0; i < 5000; ++i) {
            const Result number = queue.Get();
            // Two threads hold at most one number each, so with two numbers Get has one left for
            // either.
            ASSERT_GE(number, 0);
            ASSERT_EQ(++owners[number], 1);
            --owners[number];
            queue.Put(number);
        }
    };
    { const std::jthread first(work), second(work); }
    EXPECT_EQ(queue.GetTakenCount(), 0);
}

}  // namespace
}  // namespace engine
