#include "PublicLibrary/EngineLib/UnitCode/locks.h"

#include <gmock/gmock.h>

#include <future>

#include "PublicLibrary/EngineLib/UnitCode/test_threads.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/test_folder.h"

namespace engine {
namespace {

bool IsAnyBusy() { return MWatchObject::CheckAll(0); }

bool IsFreeForOthers(MCriticalSection& section) {
    return std::async(std::launch::async, [&] { return MLocalSection().TryAttach(&section); }).get();
}

auto Throws(const char* text) { return testing::ThrowsMessage<std::runtime_error>(testing::StrEq(text)); }

TEST(CriticalSection, IsHeldAndWatchedUntilTheOutermostUnlock) {
    MCriticalSection section;
    MLocalSection outer(&section);
    EXPECT_EQ(section.GetThreadId(), platform::CurrentThreadId());
    { const MLocalSection inner(&section); }
    EXPECT_TRUE(IsAnyBusy());
    EXPECT_FALSE(IsFreeForOthers(section));
    outer.Detach();
    EXPECT_FALSE(IsAnyBusy());
    EXPECT_TRUE(IsFreeForOthers(section));

    ASSERT_TRUE(outer.TryAttach(&section));
    EXPECT_FALSE(IsAnyBusy());
    EXPECT_FALSE(IsFreeForOthers(section));
}

TEST(CriticalSection, NeverLosesTheBusyMarkToTheHolderBefore) {
    MFreeCriticalSection section;
    int busyPasses = 0;
    const auto work = [&] {
        for (int pass = 0; pass < 2000; ++pass) {
            section.Lock();
            busyPasses += IsAnyBusy();
            section.Unlock();
        }
    };
    { const std::jthread threads[] = {std::jthread(work), std::jthread(work)}; }
    EXPECT_EQ(busyPasses, 4000);
}

TEST(CriticalSection, LogsDamageOnEveryLockAndStillLocks) {
    const platform::TestFolder folder;
    const platform::ManualClock clock({2024, 3, 5, 9, 0, 7});
    MCriticalSection section;
    { const MLocalSection sound(&section); }
    EXPECT_FALSE(platform::Exists("MemMcs.txt"));

    // The tail guard is the last member.
    reinterpret_cast<char*>(&section + 1)[-static_cast<int>(alignof(MCriticalSection))] = 0;
    for (int i = 0; i < 2; ++i) {
        const MLocalSection damaged(&section);
        EXPECT_FALSE(IsFreeForOthers(section));
    }
    std::string log;
    platform::ReadFile("MemMcs.txt", log);
    EXPECT_THAT(log,
                testing::MatchesRegex("(20240305 90007 \\[MCriticalSection]内存已经乱了\\[[0-9A-F]+]\n){2}"));
}

TEST(LockHolders, RefuseASecondLockAndKeepTheFirst) {
    MCriticalSection first, second;
    MLocalSection section(nullptr);
    EXPECT_FALSE(section.TryAttach(nullptr));
    section.Attach(&first);
    EXPECT_THAT([&] { section.Attach(&second); }, Throws("<MLocalSection>重复Attch一个Section对象"));
    EXPECT_THAT([&] { section.TryAttach(&second); }, Throws("<MLocalSection>重复TryAttch一个Section对象"));
    EXPECT_FALSE(IsFreeForOthers(first));
    EXPECT_TRUE(IsFreeForOthers(second));

    MMrSwMutex mutex;
    MLocalMrSw reader;
    reader.AttachRead(&mutex);
    EXPECT_THAT([&] { reader.AttachRead(&mutex); }, Throws("<MLocalMrSw>重复邦定一个MMrSwMutex对象读取"));
    EXPECT_THAT([&] { reader.AttachWrite(&mutex); }, Throws("<MLocalMrSw>重复邦定一个MMrSwMutex对象写入"));
}

TEST(MrSwMutex, KeepsAWriterOutAndStaysBusyUntilTheLastReaderLeaves) {
    MMrSwMutex mutex;
    MLocalMrSw first, second;
    first.AttachRead(&mutex);
    second.AttachRead(&mutex);
    std::atomic<bool> hasWritten = false;
    WaitingThread writer([&] {
        MLocalMrSw lock;
        lock.AttachWrite(&mutex);
        hasWritten = true;
    });
    first.Detach();
    EXPECT_TRUE(IsAnyBusy());
    EXPECT_FALSE(hasWritten);
    second.Detach();
    writer.Join();
    EXPECT_FALSE(IsAnyBusy());
}

TEST(WaitEvent, KeepsASignalForOneWaiterAndSeesTheOthersOutAtItsEnd) {
    auto event = std::make_unique<MWaitEvent>();
    event->Wait(0);
    event->Set();
    event->Wait(-1);

    std::atomic<int> woken = 0;
    const auto wait = [&woken, &event = *event] {
        event.Wait(-1);
        ++woken;
    };
    const WaitingThread first(wait), second(wait);
    EXPECT_EQ(woken, 0);
    event.reset();
    EXPECT_TRUE(Eventually([&] { return woken == 2; }));
}

class Mutex : public testing::Test {
protected:
    const MString name_ = "Global\\../行情" + MString(platform::ProcessId());
    MMutex first_;
    MMutex second_;
};

TEST_F(Mutex, ExistsWhileAnybodyHasItOpen) {
    EXPECT_EQ(second_.Open(name_), platform::kNotFound);
    EXPECT_THAT([&] { second_.Lock(); }, Throws("<MMutex>等待互斥器发生错误"));
    ASSERT_EQ(first_.Create(name_), kSuccess);
    EXPECT_EQ(second_.Open(name_), kSuccess);
    first_.Close();
    EXPECT_EQ(first_.Open(name_), kSuccess);
    first_.Close();
    second_.Close();
    EXPECT_EQ(first_.Open(name_), platform::kNotFound);
}

TEST_F(Mutex, HasOneHolderAmongThreadsAndObjects) {
    ASSERT_EQ(first_.Create(name_), kSuccess);
    ASSERT_EQ(second_.Create(name_), kSuccess);
    for (MMutex* other : {&first_, &second_}) {
        MLocalMutex outer(&first_);
        EXPECT_THAT([&] { outer.Attach(other); }, Throws("<MLocalMutex>同步变量已经邦定"));
        { const MLocalMutex inner(&first_); }
        std::atomic<bool> hasEntered = false;
        WaitingThread rival([&] {
            EXPECT_FALSE(other->Unlock());
            const MLocalMutex lock(other);
            hasEntered = true;
        });
        EXPECT_FALSE(hasEntered);
        outer.Detach();
        rival.Join();
        EXPECT_TRUE(hasEntered);
    }
}

}  // namespace
}  // namespace engine
