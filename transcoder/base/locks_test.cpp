#include "transcoder/base/locks.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "platform/clock.h"

namespace transcoder {
namespace {

TEST(MLocalSection, UnlocksOnceOnDetach) {
    MCriticalSection section;
    std::atomic<bool> isEntered = false;
    std::jthread other;
    {
        MSectionLock lock(section);
        MLocalSection local;
        local.Attach(section);
        local.Detach();
        local.Detach();
        other = std::jthread([&] {
            MSectionLock entered(section);
            isEntered = true;
        });
        platform::SleepReal(20);
        EXPECT_FALSE(isEntered);
    }
    // Never ends when a hold is left.
    other.join();
}

template <class Section, class LocalRead, class LocalWrite>
void CheckTimeouts(Result readTimeout, Result writeTimeout) {
    Section section;
    Result result = 0;
    {
        LocalWrite writer(section, result, 0);
        EXPECT_EQ(result, common::kSuccess);
        EXPECT_EQ(section.EnterWrite(0), writeTimeout);
        LocalRead refused(section, result, 0);
        EXPECT_EQ(result, readTimeout);
    }
    // The refused reader left nothing, the writer its hold.
    LocalRead reader(section, result, -1);
    EXPECT_EQ(result, common::kSuccess);
    EXPECT_EQ(section.EnterWrite(0), writeTimeout);
    EXPECT_EQ(section.EnterRead(0), common::kSuccess) << "a writer that gave up still counts";
    section.Leave();
}

TEST(ReaderWriterSections, ReportTimeoutsAndLeaveOnlyWhatTheyEntered) {
    CheckTimeouts<MMrSwSection, MLocalMrSwRead, MLocalMrSwWrite>(kMrSwReadTimeout, kMrSwWriteTimeout);
    CheckTimeouts<MComplexMrSwSection, MLocalComplexRead, MLocalComplexWrite>(kComplexMrSwReadTimeout,
                                                                              kComplexMrSwWriteTimeout);
}

TEST(MMrSwSection, TriesAreFiftyMillisecondsApart) {
    MMrSwSection section;
    ASSERT_EQ(section.EnterWrite(1), common::kSuccess);
    const uint64_t start = platform::TickMicros();
    EXPECT_EQ(section.EnterRead(3), kMrSwReadTimeout);
    EXPECT_GE(platform::TickMicros() - start, 100u * 1000);
}

TEST(MSemaphore, RefusesCountsWithoutSense) {
    MSemaphore semaphore;
    EXPECT_FALSE(semaphore.Wait(0));
    EXPECT_FALSE(semaphore.Release(1));
    EXPECT_EQ(semaphore.Create(2, 1), -1);
    EXPECT_FALSE(semaphore.Wait(0));
    ASSERT_EQ(semaphore.Create(1, 1), 1);
    {
        bool first = false;
        bool second = true;
        MLocalSemaphore holder(semaphore, first, 0);
        MLocalSemaphore refused(semaphore, second, 0);
        EXPECT_TRUE(first);
        EXPECT_FALSE(second);
    }
    EXPECT_TRUE(semaphore.Wait(0));
    EXPECT_FALSE(semaphore.Wait(0));
}

TEST(MWaitEvent, TellsSignalFromTimeout) {
    MWaitEvent event;
    EXPECT_TRUE(event.Set());
    EXPECT_EQ(event.Wait(0), 0);
    EXPECT_EQ(event.Wait(0), 258);
}

}  // namespace
}  // namespace transcoder
