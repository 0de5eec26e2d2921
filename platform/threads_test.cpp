/*
 * Checks threads, events and semaphores with real threads in real time. The tests declare a Thread
 * behind the variables that its body uses, so that its destructor joins first, and read the plain
 * ones among them only after the thread was joined. The limits made from kLong are far above what
 * a passing run takes.
 */
#include "platform/threads.h"

#include <gtest/gtest.h>
#include <poll.h>

#include <atomic>
#include <stdexcept>

#include "platform/report.h"

namespace platform {
namespace {

constexpr int kLong = 60 * 1000;

TEST(Thread, StopRequestEndsEveryWaitAtOnce) {
    struct {
        const char* name;
        bool (*isEndedEarly)();
    } const waits[] = {
        {"Sleep", [] { return !Sleep(kLong); }},
        {"SleepReal", [] { return !SleepReal(kLong); }},
        {"Event", [] { return Event().Wait(kForever) == WaitResult::kTimeout; }},
        {"Event with a limit", [] { return Event().Wait(kLong) == WaitResult::kTimeout; }},
        {"Semaphore", [] { return Semaphore(0, 1).Wait(kForever) == WaitResult::kTimeout; }},
        {"poll",
         [] {
             pollfd stop{StopHandle(), POLLIN, 0};
             return poll(&stop, 1, kLong) == 1;
         }},
    };
    for (const auto& wait : waits) {
        SCOPED_TRACE(wait.name);
        Event isReady;
        bool isEndedEarly = false;
        bool isEndedAgain = false;
        Thread thread;
        ASSERT_EQ(thread.Start("waits",
                               [&] {
                                   isReady.Set();
                                   isEndedEarly = wait.isEndedEarly();
                                   // This call begins after the request, which must still be
                                   // there: a wait doesn't use it up.
                                   isEndedAgain = wait.isEndedEarly();
                               }),
                  kSuccess);
        isReady.Wait(kForever);
        // Time for the thread to get from Set into the wait, so that the request meets it there.
        SleepReal(20);
        thread.RequestStop();
        // Half of kLong, so that a wait that merely ran out of its time would come too late.
        ASSERT_TRUE(thread.WaitForEnd(kLong / 2));
        EXPECT_TRUE(isEndedEarly);
        EXPECT_TRUE(isEndedAgain);
    }
}

TEST(Thread, StartsAgainOnlyAfterItsEnd) {
    Event mayEnd;
    Thread thread;
    EXPECT_TRUE(thread.WaitForEnd(0));
    EXPECT_TRUE(thread.IsStopRequested());

    // Its waits of 0 time out at once and it doesn't look at the stop request, so only mayEnd lets
    // it finish.
    const auto waitDeafly = [&] {
        while (mayEnd.Wait(0) == WaitResult::kTimeout) Yield();
    };
    ASSERT_EQ(thread.Start("deaf", waitDeafly), kSuccess);
    EXPECT_FALSE(thread.IsStopRequested());
    EXPECT_NE(thread.GetId(), 0u);
    EXPECT_NE(thread.GetId(), CurrentThreadId());
    thread.RequestStop();
    EXPECT_FALSE(thread.WaitForEnd(10));
    // Start looks for the end without waiting for it, and fails while the deaf thread runs.
    EXPECT_TRUE(Failed(thread.Start("second", [] {})));

    mayEnd.Set();
    EXPECT_TRUE(thread.WaitForEnd(kForever));
    EXPECT_FALSE(thread.Exists());

    // Both begin with values that the checks below refuse, so that a body that did not run would
    // show.
    bool isStopped = true;
    int polled = -1;
    ASSERT_EQ(thread.Start("second",
                           [&] {
                               isStopped = StopRequested();
                               pollfd stop{StopHandle(), POLLIN, 0};
                               polled = poll(&stop, 1, 0);
                           }),
              kSuccess);
    EXPECT_TRUE(thread.WaitForEnd(kForever));
    EXPECT_FALSE(isStopped) << "the request was for the first thread";
    EXPECT_EQ(polled, 0);
}

TEST(Thread, AnotherOneMayWaitForEachEnd) {
    Thread thread;
    Thread waiter;
    ASSERT_EQ(waiter.Start("waits",
                           [&] {
                               while (!StopRequested()) thread.WaitForEnd(kForever);
                           }),
              kSuccess);
    // Start and the waiter race to join each of these threads, and joining one twice would throw.
    for (int i = 0; i < 50; ++i)
        while (Failed(thread.Start("ends at once", [] {}))) Yield();
}

TEST(Thread, WaitForItsEndIsNotForTheNextOne) {
    Event mayEnd;
    Event waits;
    Thread thread;
    Thread waiter;
    ASSERT_EQ(thread.Start("first", [&] { mayEnd.Wait(kForever); }), kSuccess);
    ASSERT_EQ(waiter.Start("waits",
                           [&] {
                               waits.Set();
                               thread.WaitForEnd(kForever);
                           }),
              kSuccess);
    waits.Wait(kForever);
    // Time for the waiter to get into WaitForEnd, where it notes the count of starts.
    SleepReal(20);
    mayEnd.Set();
    while (Failed(thread.Start("next", [] { Sleep(kLong); }))) Yield();
    // The next thread sleeps for all of kLong. A waiter that took it for the first one would still
    // be waiting after half of that.
    EXPECT_TRUE(waiter.WaitForEnd(kLong / 2));
    thread.RequestStop();
}

TEST(Thread, ParksWhileSuspended) {
    std::atomic<int> passes = 0;
    Thread thread;
    ASSERT_EQ(thread.Start(
                  "parks",
                  [&] {
                      while (!StopRequested()) {
                          ++passes;
                          Thread::CheckPoint();
                      }
                  },
                  true),
              kSuccess);
    SleepReal(20);
    EXPECT_EQ(passes, 0);

    thread.Resume();
    while (passes == 0) Yield();
    thread.Suspend();
    const int suspendedAt = passes;
    SleepReal(20);
    EXPECT_LE(passes, suspendedAt + 1) << "only the pass under way may still count";

    // It is still suspended, so the request alone must free it from CheckPoint.
    thread.RequestStop();
    EXPECT_TRUE(thread.WaitForEnd(kLong));
}

TEST(Thread, StoppedBeforeResumeNeverRunsItsBody) {
    bool hasRun = false;
    {
        // Destroyed while suspended: the destructor's stop request ends the parking, RunThread
        // skips the body, and the join is over before hasRun is read.
        Thread thread;
        ASSERT_EQ(thread.Start(
                      "never", [&] { hasRun = true; }, true),
                  kSuccess);
    }
    EXPECT_FALSE(hasRun);
}

TEST(Thread, ExceptionEndsOnlyItsThreadAndIsReported) {
    // Static, because the hook captures nothing.
    static std::string reported;
    SetReportHook([](Severity, std::string_view text) { reported = text; });
    Thread thread;
    ASSERT_EQ(thread.Start("throws", [] { throw std::runtime_error("no quotes"); }), kSuccess);
    EXPECT_TRUE(thread.WaitForEnd(kForever));
    SetReportHook(nullptr);
    EXPECT_EQ(reported, "线程[throws]因异常结束: no quotes");
}

TEST(Event, AutoResetReleasesOneWaiterAndManualAll) {
    Event automatic;
    automatic.Set();
    // The second Set finds it set already and adds nothing, so one wait succeeds and the next
    // times out.
    automatic.Set();
    EXPECT_EQ(automatic.Wait(0), WaitResult::kSignalled);
    EXPECT_EQ(automatic.Wait(0), WaitResult::kTimeout);

    Event manual(Event::Kind::kManualReset);
    manual.Set();
    EXPECT_EQ(manual.Wait(0), WaitResult::kSignalled);
    // Would hang if the first wait had cleared it.
    EXPECT_EQ(manual.Wait(kForever), WaitResult::kSignalled);
    manual.Reset();
    EXPECT_EQ(manual.Wait(1), WaitResult::kTimeout);
}

TEST(Semaphore, KeepsItsMaximum) {
    Semaphore semaphore(1, 3);
    // 1 + 3 would pass the maximum. The refusals must leave the 1, so that 2 more fill it and
    // exactly three waits succeed.
    EXPECT_FALSE(semaphore.Release(3));
    EXPECT_FALSE(semaphore.Release(0));
    EXPECT_TRUE(semaphore.Release(2));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(semaphore.Wait(0), WaitResult::kSignalled);
    EXPECT_EQ(semaphore.Wait(0), WaitResult::kTimeout);
}

}  // namespace
}  // namespace platform
