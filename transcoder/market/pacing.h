// Keeps the long steps of a market's thread friendly: it beats the thread's heartbeat, pauses now and then so
// that other markets get the disk, and tells when to give up.
#pragma once

#include "platform/threads.h"
#include "transcoder/base/thread.h"

namespace transcoder {

class Pacing {
public:
    // The market's thread; none in tests.
    void SetThread(MThread* thread) { thread_ = thread; }
    // For work that can't wait; tests and benchmarks run without pauses too.
    void SkipPauses(bool skips = true) { pauses_ = !skips; }

    // Once for each security. False when the thread is asked to end. The progress shows in the watchdog's
    // messages.
    bool Step(int progress) {
        if (thread_) {
            thread_->CheckPoint();
            thread_->SetExtraData(progress);
        }
        return !platform::StopRequested();
    }
    void Pause(int millis) {
        if (pauses_) platform::Sleep(millis);
    }

private:
    MThread* thread_ = nullptr;
    bool pauses_ = true;
};

}  // namespace transcoder
