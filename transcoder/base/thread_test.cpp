/*
 * Tests the watchdog on a clock moved by hand, so that half a minute of silence takes no time, and
 * then starting, stopping and suspending with real threads. The watched threads just idle; the
 * test beats for them by calling CheckPoint itself.
 */
#include "transcoder/base/thread.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/clock.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Walk moves the clock on and returns what CheckThreads printed. Nothing printed can mean that all
// is well or that no walk was due.
class Watchdog : public testing::Test {
protected:
    std::vector<std::string> Walk(int millisLater) {
        clock.Advance(millisLater);
        std::vector<std::string> messages;
        MThread::CheckThreads([&](const char* text) { messages.push_back(text); });
        return messages;
    }

    platform::ManualClock clock{{2024, 3, 5, 9, 30, 0}};
    // Waits for an event that nobody sets, so only a stop request ends it.
    const std::function<void()> idle = [] { platform::Event().Wait(platform::kForever); };
};

TEST_F(Watchdog, ReportsSilenceOnceThenFromThirtySecondsOnAndTheRecovery) {
    MThread thread;
    ASSERT_EQ(thread.Start("MainProc_1", idle), 1);
    thread.CheckPoint();
    thread.SetExtraData(21);
    EXPECT_THAT(Walk(3000), IsEmpty());
    EXPECT_THAT(Walk(3000), ElementsAre("线程[MainProc_1]已经停止响应6000毫秒[附加数据：21]"));
    // Seven walks, at 9000 to 27000 ms, stay quiet between the first report and the long silence.
    for (int silence = 9000; silence < 30000; silence += 3000) EXPECT_THAT(Walk(3000), IsEmpty()) << silence;
    EXPECT_THAT(Walk(3000), ElementsAre("线程[MainProc_1]已经停止响应30000毫秒[附加数据：21]"));
    EXPECT_THAT(Walk(3000), ElementsAre("线程[MainProc_1]已经停止响应33000毫秒[附加数据：21]"));
    thread.CheckPoint();
    // The beat also reset the extra data, so the message shows 0 instead of 21.
    EXPECT_THAT(Walk(3000), ElementsAre("线程[MainProc_1]恢复正常[附加数据：0]"));
    // One millisecond short of the next walk.
    EXPECT_THAT(Walk(3000 - 1), IsEmpty());
}

TEST_F(Watchdog, WalksThreeSecondsAfterTheLastWalkOrStart) {
    MThread silent;
    ASSERT_EQ(silent.Start(std::string(40, 'x').c_str(), idle), 1);
    // The clock stands at 2999, and the second Start below puts the walk off until 5999.
    EXPECT_THAT(Walk(2999), IsEmpty());
    MThread second;
    ASSERT_EQ(second.Start("second", idle), 1);
    second.CheckPoint();
    EXPECT_THAT(Walk(2999), IsEmpty());

    // One that never beat counts from its start.
    const std::string name(31, 'x');
    // The walk takes place now, but the silent thread is at 5999 ms, 1 short of a report.
    EXPECT_THAT(Walk(1), IsEmpty());
    second.CheckPoint();
    // At 8999 the first thread is reported with -1, as it never reached a CheckPoint. The second
    // beat 3000 ms ago and is left out.
    EXPECT_THAT(Walk(3000), ElementsAre("线程[" + name + "]已经停止响应8999毫秒[附加数据：-1]"));
    // No walk is due after 1 s, but the dump below doesn't depend on that and shows the second
    // thread at 4000 ms.
    EXPECT_THAT(Walk(1000), IsEmpty());

    std::vector<std::string> all;
    MThread::DumpThreads([&](const char* text) { all.push_back(text); });
    EXPECT_THAT(all, ElementsAre("线程[second]等候4000毫秒[附加数据：0]", testing::HasSubstr(name)));
}

TEST(MThread, OutlivesItsStopAndStartsAgainAfterItsEnd) {
    // Declared before the thread, whose body uses it and which must therefore end first.
    platform::Event mayEnd;
    MThread thread;
    EXPECT_EQ(thread.Stop(), 0);
    EXPECT_FALSE(thread.IsRunning());
    EXPECT_TRUE(Failed(thread.Suspend()));

    // This body looks only at its own event, so a stop request alone doesn't end it.
    ASSERT_EQ(thread.Start("deaf",
                           [&] {
                               while (mayEnd.Wait(0) != platform::WaitResult::kSignalled) platform::Yield();
                           }),
              1);
    EXPECT_EQ(thread.Stop(10), 258);
    // The Stop took the thread off the list although it still runs, so any line printed is a
    // failure.
    MThread::DumpThreads([](const char* text) { ADD_FAILURE() << text; });
    EXPECT_TRUE(Failed(thread.Start("second", [] {})));
    mayEnd.Set();
    EXPECT_EQ(thread.Stop(), 0);
    EXPECT_TRUE(thread.IsEmpty());
    EXPECT_EQ(thread.Start("second", [] {}), 1);
}

class Unit : public MThreadRunner {
public:
    // Must be called here, while Run and the counter still exist.
    ~Unit() override { End(); }
    std::atomic<int> runs = 0;

private:
    void Run() override {
        ++runs;
        while (!IsStopping()) platform::Sleep(60 * 1000);
    }
};

TEST(MThreadRunner, RunsUntilStoppedAndAgain) {
    Unit unit;
    EXPECT_TRUE(unit.IsStopping());
    EXPECT_EQ(unit.Resume(), -1);
    for (int run = 1; run <= 2; ++run) {
        // Started suspended, so the count can't move before the Resume and the check of it below
        // is reliable.
        ASSERT_EQ(unit.Start("unit", true), 1);
        EXPECT_EQ(unit.Start("unit"), 0);
        EXPECT_EQ(unit.runs, run - 1);
        EXPECT_EQ(unit.Resume(), 1);
        EXPECT_EQ(unit.Resume(), 0);
        while (unit.runs < run) platform::Yield();
        // The thread is in a sleep of 60 s, which the stop request cuts short; otherwise the 5 s
        // limit would run out.
        EXPECT_EQ(unit.Stop(), 0);
    }
    // The destructor ends this one.
    ASSERT_EQ(unit.Start("unit"), 1);
}

}  // namespace
}  // namespace transcoder
