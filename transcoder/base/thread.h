// The program's worker threads. A named MThread beats a heartbeat on every pass of its loop, and a watchdog reports one
// that falls silent; an MThreadRunner is an object with a Run of its own, outside the watchdog. Both end by request.
#pragma once

#include <functional>

#include "platform/threads.h"
#include "transcoder/base/date_time.h"
#include "transcoder/base/object.h"

namespace transcoder {

class MThread : public MObject {
public:
    static constexpr const char* kClassName = "MThread";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MThread>; }

    using Print = std::function<void(const char* text)>;

    MThread() = default;
    ~MThread() override;

    // 1, or an error, also while a thread that outlived its Stop has not ended.
    Result Start(const MString& name, std::function<void()> body, bool suspended = false);
    // Asks the thread to end and waits up to 5 s: 0 when it has ended, 258 when not. It is then out of the watchdog's
    // sight and the destructor waits for it.
    int Stop();
    // Asks without waiting.
    void RequestStop() { thread_.RequestStop(); }
    Result Suspend();
    Result Resume();
    bool IsEmpty() const;
    bool IsRunning() const;

    // Called by the thread itself, once a pass. Parks it while it is suspended.
    void CheckPoint();
    // A number that shows in the watchdog's messages what the thread is doing; CheckPoint sets it to 0.
    void SetExtraData(int data);
    int GetExtraData() const;

    // Ends early when the thread is asked to stop.
    static void Sleep(int millis) { platform::Sleep(millis); }

    // The watchdog's walk, at most every 3 s. The callback must not start or stop threads.
    static uint32_t CheckThreads(const Print& print);
    static void DumpThreads(const Print& print);

private:
    platform::Thread thread_;
};

}  // namespace transcoder
