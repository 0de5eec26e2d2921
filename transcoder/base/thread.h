// The program's worker threads. A named MThread beats a heartbeat on every pass of its loop, and a watchdog
// reports one that falls silent. MThreadRunner, an object with a Run of its own outside the watchdog, is for
// callers outside. Threads of both end by request: they test platform::StopRequested, and their sleeps and
// waits end early.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "platform/threads.h"
#include "transcoder/base/date_time.h"
#include "transcoder/base/error_code.h"
#include "transcoder/base/object.h"

namespace transcoder {

// How long a Stop waits for the thread.
constexpr int kStopMillis = 5000;

// An owner declares it behind the members that the thread's body uses, so that the thread ends before they
// go.
class MThread : public MObject {
public:
    static constexpr const char* kClassName = "MThread";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MThread>; }

    using Print = std::function<void(const char* text)>;

    MThread() = default;
    // Waits for the thread however long it takes.
    ~MThread() override;

    // 1, or an error, also while a thread that outlived its Stop has not ended.
    Result Start(const MString& name, std::function<void()> body, bool suspended = false);
    // Asks the thread to end and waits: 0 when it has ended, 258 when not, which is logged. It is then out of
    // the watchdog's sight.
    int Stop(int millis = kStopMillis);
    // Stop, and when that was in vain, waits however long it takes.
    void End() {
        if (Stop() != 0) Stop(platform::kForever);
    }
    // Asks without waiting.
    void RequestStop() { thread_.RequestStop(); }
    // The thread parks at its next CheckPoint or Sleep. An error when there is none.
    Result Suspend();
    Result Resume();
    bool IsEmpty() const { return !thread_.Exists(); }
    // False also while it is suspended.
    bool IsRunning() const { return thread_.Exists() && !thread_.IsSuspended(); }

    // Called by the thread itself, once a pass. Parks it while it is suspended.
    void CheckPoint();
    // A number that shows in the watchdog's messages what the thread is doing; CheckPoint sets it to 0.
    void SetExtraData(int data) { extraData_ = data; }
    int GetExtraData() const { return extraData_; }

    // Ends early when the thread is asked to stop.
    static void Sleep(int millis) { platform::Sleep(millis); }

    // The watchdog's walk, at most every 3 s. The callback must not start or stop threads.
    static uint32_t CheckThreads(const Print& print);
    static void DumpThreads(const Print& print);

private:
    uint32_t GetSilence() const;
    void Check(const Print& print);

    platform::Thread thread_;
    std::string name_;
    // Tick of the last CheckPoint, and before the first that of the start.
    std::atomic<uint32_t> heartbeat_ = 0;
    std::atomic<int> extraData_ = 0;
    // Walks in a row that found the thread silent.
    uint32_t misses_ = 0;
};

// The destructor of every derived class calls End first: the thread may be inside its Run.
class MThreadRunner {
public:
    MThreadRunner() = default;
    virtual ~MThreadRunner();
    MThreadRunner(const MThreadRunner&) = delete;
    MThreadRunner& operator=(const MThreadRunner&) = delete;

    // 1, or 0 when no thread could be started or an earlier one has not ended. The name is for the log.
    int Start(const MString& name, bool suspended = false);
    // Like MThread::Stop.
    int Stop(int millis = kStopMillis);
    // True before the first Start and from a Stop to the next Start; any thread may ask.
    bool IsStopping() const { return thread_.IsStopRequested(); }

    // 1 when the thread was suspended before, 0 when not, -1 without one.
    int Suspend();
    int Resume();
    // The system's niceness, 0 without a thread; 1, or 0 when it was refused.
    int GetPriority() const { return thread_.GetNiceness(); }
    int SetPriority(int niceness) { return Failed(thread_.SetNiceness(niceness)) ? 0 : 1; }

protected:
    // What the thread does until platform::StopRequested.
    virtual void Run() = 0;
    // Stops the thread and waits for it however long it takes.
    void End();

private:
    platform::Thread thread_;
    std::string name_;
};

}  // namespace transcoder
