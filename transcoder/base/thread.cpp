/*
 * Runs named threads and watches over them. Start enters an MThread in one global list, its
 * CheckPoint renews the heartbeat, CheckThreads walks the list and prints who fell silent or came
 * back, and Stop takes it off again. One mutex guards the list, the walk timer and the counts of
 * misses, and it is held while the print callback runs. MThreadRunner shares only the stopping
 * code and is never listed.
 */
#include "transcoder/base/thread.h"

#include <algorithm>
#include <cassert>
#include <mutex>
#include <vector>

#include "common/text.h"
#include "platform/errors.h"
#include "transcoder/base/log.h"

namespace transcoder {
namespace {

constexpr uint32_t kWalkMillis = 3000;
constexpr uint32_t kSilenceMillis = 6000;
constexpr uint32_t kLongSilenceMillis = 30000;

// Shared by all MThreads. The timer restarts with each walk and with each successful Start.
struct Watch {
    std::mutex mutex;
    // The newest first.
    std::vector<MThread*> threads;
    MCounter lastWalk;
};

// Never destroyed, as threads in static objects may end after it would be.
Watch& TheWatch() {
    static auto& watch = *new Watch;
    return watch;
}

int StopThread(platform::Thread& thread, const std::string& name, int millis) {
    thread.RequestStop();
    if (thread.WaitForEnd(millis)) return static_cast<int>(platform::WaitResult::kSignalled);
    WriteLogFormat(kLogWarning, "线程[%s]未能在%d毫秒内结束", name.c_str(), millis);
    return static_cast<int>(platform::WaitResult::kTimeout);
}

}  // namespace

MThread::~MThread() {
    // Takes the thread off the list before anything is destroyed, so a walk can't meet a dead
    // object. The wait after it has no limit, since the body may still use its owner's members.
    Stop();
    thread_.WaitForEnd(platform::kForever);
}

Result MThread::Start(const MString& name, std::function<void()> body, bool suspended) {
    Watch& watch = TheWatch();
    std::lock_guard lock(watch.mutex);
    // Held back until its fields are set, which it may change itself.
    const Result result = thread_.Start(name.GetBuffer(), std::move(body), true);
    // Leaves before any field changes: an earlier thread that still runs keeps its name and
    // heartbeat.
    if (Failed(result)) return result;

    constexpr size_t kNameLength = 31;
    name_ = common::Cut(name, kNameLength);
    // A body that never reaches a CheckPoint is measured from here.
    heartbeat_ = MCounter::GetTickCount();
    extraData_ = -1;
    misses_ = 0;
    // A thread whose body returned without a Stop is still listed, and would otherwise appear
    // twice.
    std::erase(watch.threads, this);
    watch.threads.insert(watch.threads.begin(), this);
    watch.lastWalk.Start();
    if (!suspended) thread_.Resume();
    return common::kSuccess;
}

int MThread::Stop(int millis) {
    {
        // Released before the wait, or a slow thread would hold up the walks and every other Start
        // and Stop.
        std::lock_guard lock(TheWatch().mutex);
        std::erase(TheWatch().threads, this);
    }
    return StopThread(thread_, name_, millis);
}

Result MThread::Suspend() {
    if (IsEmpty()) return platform::SystemError(ESRCH);
    thread_.Suspend();
    return common::kSuccess;
}

Result MThread::Resume() {
    if (IsEmpty()) return platform::SystemError(ESRCH);
    thread_.Resume();
    return common::kSuccess;
}

void MThread::CheckPoint() {
    // Parks before the beat, so that the time spent suspended doesn't count as silence after the
    // thread resumes.
    platform::Thread::CheckPoint();
    heartbeat_ = MCounter::GetTickCount();
    extraData_ = 0;
}

uint32_t MThread::GetSilence() const {
    // Read before the tick count: a beat in between must not look like a beat in the future.
    const uint32_t heartbeat = heartbeat_;
    // Unsigned, so it holds when the tick count wraps: 0x100 - 0xFFFFFF00 is 0x200, which is 512
    // ms.
    return MCounter::GetTickCount() - heartbeat;
}

void MThread::Check(const Print& print) {
    const uint32_t silence = GetSilence();
    if (silence < kSilenceMillis) {
        // The first miss is always reported, so a recovery is printed only after a report.
        if (misses_ == 0) return;
        misses_ = 0;
        print(common::Format("线程[%s]恢复正常[附加数据：%d]", name_.c_str(), GetExtraData()).c_str());
        return;
    }
    ++misses_;
    // Outruns the silence after the first report, so that the next comes with the long silence.
    if (silence < std::min(misses_ * kSilenceMillis, kLongSilenceMillis)) return;
    print(common::Format("线程[%s]已经停止响应%u毫秒[附加数据：%d]", name_.c_str(), silence, GetExtraData())
              .c_str());
}

uint32_t MThread::CheckThreads(const Print& print) {
    Watch& watch = TheWatch();
    std::lock_guard lock(watch.mutex);
    // Gives the time since the last walk or start; after a walk it is close to 0.
    if (watch.lastWalk.GetElapsed() < kWalkMillis) return watch.lastWalk.GetElapsed();
    for (MThread* thread : watch.threads) thread->Check(print);
    watch.lastWalk.Start();
    return watch.lastWalk.GetElapsed();
}

void MThread::DumpThreads(const Print& print) {
    std::lock_guard lock(TheWatch().mutex);
    for (const MThread* thread : TheWatch().threads) {
        print(common::Format("线程[%s]等候%u毫秒[附加数据：%d]", thread->name_.c_str(), thread->GetSilence(),
                             thread->GetExtraData())
                  .c_str());
    }
}

// Ending the thread here would be too late, as the derived object that its Run belongs to is
// already gone.
MThreadRunner::~MThreadRunner() { assert(!thread_.Exists()); }

int MThreadRunner::Start(const MString& name, bool suspended) {
    if (Failed(thread_.Start(
            name.GetBuffer(), [this] { Run(); }, suspended)))
        return 0;
    // Set only on success, so that a refused Start leaves the earlier thread its name for the log.
    name_ = name.GetBuffer();
    return 1;
}

int MThreadRunner::Stop(int millis) { return StopThread(thread_, name_, millis); }

int MThreadRunner::Suspend() {
    if (!thread_.Exists()) return -1;
    // Read before the change, as the caller gets the former state.
    const bool before = thread_.IsSuspended();
    thread_.Suspend();
    return before;
}

int MThreadRunner::Resume() {
    if (!thread_.Exists()) return -1;
    const bool before = thread_.IsSuspended();
    thread_.Resume();
    return before;
}

void MThreadRunner::End() {
    Stop();
    thread_.WaitForEnd(platform::kForever);
}

}  // namespace transcoder
