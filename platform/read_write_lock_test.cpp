#include "platform/read_write_lock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

namespace platform {
namespace {

// Waits until a writer is queued: only then is a reader refused while readers alone hold the lock.
void AwaitQueuedWriter(ReadWriteLock& lock) {
    while (lock.LockRead(0)) {
        lock.Unlock();
        std::this_thread::yield();
    }
}

TEST(ReadWriteLock, LastReaderHandsOverToTheWriterAndItToAllReaders) {
    constexpr int kReaders = 3;
    ReadWriteLock lock;
    std::atomic<bool> hasWritten = false;
    std::atomic<int> readers = 0;
    ASSERT_TRUE(lock.LockRead());

    std::vector<std::jthread> threads;
    threads.emplace_back([&] {
        lock.LockWrite();
        EXPECT_EQ(readers, 0);
        hasWritten = true;
        lock.Unlock();
    });
    AwaitQueuedWriter(lock);
    for (int i = 0; i < kReaders; ++i) {
        threads.emplace_back([&] {
            lock.LockRead();
            EXPECT_TRUE(hasWritten);
            // Ends only when all are inside together.
            ++readers;
            while (readers < kReaders) std::this_thread::yield();
            lock.Unlock();
        });
    }
    lock.Unlock();
}

TEST(ReadWriteLock, WriterThatGivesUpLetsTheReadersBehindItIn) {
    ReadWriteLock lock;
    ASSERT_TRUE(lock.LockRead());
    std::jthread writer([&] { EXPECT_FALSE(lock.LockWrite(100)); });
    SleepReal(20);
    EXPECT_TRUE(lock.LockRead(10000));
    lock.Unlock();
    writer.join();
    lock.Unlock();
    EXPECT_TRUE(lock.LockWrite(0));
    EXPECT_FALSE(lock.LockRead(0));
    EXPECT_FALSE(lock.LockWrite(0));
}

TEST(ReadWriteLock, StaysConsistentWhenWaitsAndHandOversRace) {
    ReadWriteLock lock;
    std::atomic<int> readers = 0;
    std::atomic<int> writers = 0;
    {
        std::vector<std::jthread> threads;
        for (int number = 0; number < 6; ++number) {
            threads.emplace_back([&, isWriter = number % 2 == 0] {
                for (int pass = 0; pass < 500; ++pass) {
                    if (!(isWriter ? lock.LockWrite(pass % 2) : lock.LockRead(pass % 2))) continue;
                    ++(isWriter ? writers : readers);
                    EXPECT_TRUE(writers == 0 || (writers == 1 && readers == 0));
                    if (pass % 8 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
                    --(isWriter ? writers : readers);
                    lock.Unlock();
                }
            });
        }
    }
    EXPECT_TRUE(lock.LockWrite(0)) << "a hand-over went to somebody who had given up";
}

}  // namespace
}  // namespace platform
