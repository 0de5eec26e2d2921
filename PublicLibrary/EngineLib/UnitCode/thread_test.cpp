#include "PublicLibrary/EngineLib/UnitCode/thread.h"

#include <gmock/gmock.h>

#include <semaphore>

#include "PublicLibrary/EngineLib/UnitCode/test_threads.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/report.h"

namespace engine {
namespace {

using common::Format;
using testing::HasSubstr;

struct Counts {
    uint32_t live, busy, parked, overdue;
    bool operator==(const Counts&) const = default;
};

Counts Count(const char* prefix = nullptr) {
    Counts counts;
    MThread::CountThreads(prefix, &counts.live, &counts.busy, &counts.parked, &counts.overdue);
    return counts;
}

Lines Table(const char* prefix) {
    Lines lines;
    MThread::MThreadTableReport(prefix, Into(lines));
    return lines;
}

class Looper : public MWorkThread {
public:
    ~Looper() override { End(); }

    std::unique_ptr<std::atomic<int>> passes = std::make_unique<std::atomic<int>>();
    std::atomic<bool> hasEnded = false;

private:
    int Run() override {
        for (; !ShouldExit(); ++*passes) Sleep(1);
        hasEnded = true;
        return 0;
    }
};

void Park(const MThread& thread) {
    ASSERT_TRUE(MThread::SuspendById(thread.GetThreadId()));
    ASSERT_TRUE(Eventually([] { return Count().parked == 1 && !MWatchObject::CheckAll(0); }));
}

// Its thread does nothing, so that the test can make the check points for it.
void StartIdle(MThreadRunner& thread, const char* name) {
    ASSERT_EQ(thread.Start(name, MThread::Nop, false), kSuccess);
}

TEST(Thread, ParksAtItsCheckPointUntilItIsResumedOrStopped) {
    Looper thread;
    EXPECT_TRUE(thread.IsStopping());
    ASSERT_EQ(thread.Start("loop"), kSuccess);
    EXPECT_TRUE(MWatchObject::CheckAll(0));
    EXPECT_FALSE(MThread::SuspendById(UINT32_MAX));
    EXPECT_FALSE(MThread::ResumeById(UINT32_MAX));

    Park(thread);
    const int passes = *thread.passes;
    MThread::Sleep(10);
    EXPECT_EQ(*thread.passes, passes);
    EXPECT_TRUE(MThread::ResumeById(thread.GetThreadId()));
    EXPECT_TRUE(Eventually([&] { return *thread.passes > passes; }));
    EXPECT_TRUE(MWatchObject::CheckAll(0));

    Park(thread);
    EXPECT_EQ(thread.Stop(platform::kForever), kSuccess);
    EXPECT_TRUE(thread.hasEnded);
    EXPECT_FALSE(thread.IsRunning());
}

TEST(Thread, StopAllEndsEveryLoopUntilTheNextStart) {
    Looper running, parked;
    ASSERT_EQ(parked.Start("parked"), kSuccess);
    Park(parked);
    ASSERT_EQ(running.Start("running"), kSuccess);
    MThread::StopAll();
    EXPECT_TRUE(Eventually([&] { return running.hasEnded && parked.hasEnded; }));
    EXPECT_FALSE(MWatchObject::CheckAll(0));
    EXPECT_TRUE(running.IsRunning());

    ASSERT_EQ(running.Start("again"), kSuccess);
    EXPECT_FALSE(parked.IsStopping());
    const int passes = *running.passes;
    EXPECT_TRUE(Eventually([&] { return *running.passes > passes + 1; }));
}

TEST(Thread, ThatOutlivesItsStopIsReportedAndNeverKilled) {
    static std::string reported;
    platform::SetReportHook([](platform::Severity, std::string_view text) { reported = text; });
    std::binary_semaphore mayEnd(0);
    bool hasEnded = false;
    {
        MThreadRunner thread;
        const auto body = [&] {
            MThread::Sleep(UINT32_MAX);
            mayEnd.acquire();
            hasEnded = true;
        };
        ASSERT_EQ(thread.Start("slow", body, true), kSuccess);
        EXPECT_EQ(thread.Stop(10), platform::kTimedOut);
        EXPECT_EQ(reported, "<MThread>线程[slow]未能在10毫秒内结束");
        EXPECT_TRUE(thread.IsRunning());
        mayEnd.release();
    }
    EXPECT_TRUE(hasEnded);
    platform::SetReportHook(nullptr);
}

TEST(Thread, MayComeAndGoWhileTheReportsRun) {
    const std::jthread reporter([](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            MThread::PrintTable({});
            MWatchObject::ReportAll(0, {});
        }
    });
    for (int i = 0; i < 30; ++i) {
        const auto thread = std::make_unique<Looper>();
        ASSERT_EQ(thread->Start("brief"), kSuccess);
        thread->SetSourceLocation("loop.cpp", i);
    }
    EXPECT_EQ(MThread::CountThreads(nullptr), 0);
}

TEST(Thread, PlainOneTellsItsIdAndMayEndEarly) {
    auto seenId = std::make_shared<std::atomic<uint32_t>>();
    const auto body = [seenId] {
        *seenId = platform::CurrentThreadId();
        MThread::EndThread();
    };
    uint32_t id = 0;
    ASSERT_EQ(MThread::BeginThread(0, body, id), 0);
    // The thread's copy of the body goes with it.
    EXPECT_TRUE(Eventually([&] { return seenId.use_count() == 2; }));
    EXPECT_EQ(*seenId, id);
}

TEST(ThreadTable, ShowsAndCountsEveryState) {
    platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    MThreadRunner unused, stopped, fresh, overdue, working;
    StartIdle(stopped, "io stopped");
    StartIdle(fresh, "io fresh");
    StartIdle(overdue, "IO overdue");
    StartIdle(working, "IO working");
    for (MThreadRunner* thread : {&stopped, &overdue, &working}) {
        thread->CheckPoint();
        thread->BeginBusy();
        thread->SetSourceLocation("io.cpp", 12);
    }
    stopped.Stop();
    working.SetExtraData(7);
    clock.Advance(15000);
    working.Touch();

    Lines lines;
    MThread::PrintTable(Into(lines));
    const auto row = [](const MThread& thread, const char* rest) {
        return Format("|%8u %s", thread.GetThreadId(), rest);
    };
    EXPECT_EQ(lines,
              (Lines{"| 线程ID       线程名称         开始时间     状态  附加",
                     "|-------- ------------------ -------------- ------",
                     row(working, "IO working         03/05 09:00:00 运行      7 io.cpp:12"),
                     row(overdue, "IO overdue         03/05 09:00:00 超15秒    0 io.cpp:12"),
                     row(fresh, "io fresh           01/01 08:00:00 挂起      0 "),
                     row(stopped, "io stopped         03/05 09:00:00 停15秒    0 "),
                     "|       0                    01/01 08:00:00 未用      0 ", "|" + std::string(72, '-'),
                     "|  总线程数       运行     超时数    挂起数     停用      未用",
                     "|         5          1         1         1         1         1"}));
    EXPECT_EQ(Table("IO").back(), "|         2          1         1         0         0         0");
    EXPECT_EQ(MThread::CountThreads("io"), 2);
    EXPECT_EQ(Count("io"), (Counts{0, 0, 0, 0}));
    EXPECT_EQ(Count(), (Counts{2, 1, 0, 1}));
    working.EndBusy();
    EXPECT_EQ(Count(), (Counts{2, 0, 0, 1}));

    clock.Advance(55'000);
    EXPECT_THAT(Table("IO overdue")[2], HasSubstr(" 超1分10 "));
    clock.Advance(3'655'000);
    EXPECT_THAT(Table("IO overdue")[2], HasSubstr(" 超1时2分 "));
    EXPECT_THAT(Table("io stopped")[2], HasSubstr(" 停1时2 "));
}

TEST(ThreadTable, CountsPassesAndBusyTimeOnceStatisticsAreOn) {
    platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    MThread::StatisticsOn = false;
    MThreadRunner thread;
    StartIdle(thread, "measured");
    const auto pass = [&] {
        for (const int millis : {2, 3}) {
            thread.BeginBusy();
            clock.Advance(millis);
        }
        thread.CheckPoint();
        clock.Advance(10);
        thread.EndBusy();
    };
    pass();
    for (int i = 0; i < 2; ++i) {
        MThread::StartStatistics();
        pass();
    }
    EXPECT_THAT(thread.GetStatistics(), testing::FieldsAre(2, 4, 10'000, 30'000));
    StartIdle(thread, "anew");
    EXPECT_THAT(thread.GetStatistics(), testing::FieldsAre(0, 0, 0, 0));
}

}  // namespace
}  // namespace engine
