// Keeps the long steps of a market's thread friendly: it beats the thread's heartbeat, pauses now and then so
// that other markets get the disk, and tells when to give up.
#pragma once

#include <functional>
#include <utility>

#include "platform/clock.h"
#include "platform/threads.h"
#include "transcoder/base/thread.h"

namespace transcoder {

class Pacing {
public:
    // The market's thread; none in tests.
    void SetThread(MThread* thread) { thread_ = thread; }
    // What has to go on in every step and pause, and whether the market is no longer ours to work on.
    void SetDuties(std::function<void()> beat, std::function<bool()> isWithdrawn) {
        beat_ = std::move(beat);
        isWithdrawn_ = std::move(isWithdrawn);
    }
    // For work that can't wait; tests and benchmarks run without pauses too.
    void SkipPauses(bool skips = true) { pauses_ = !skips; }

    // Once for each security. False when the thread must give up. The progress shows in the watchdog's
    // messages.
    bool Step(int progress) {
        if (thread_) {
            thread_->CheckPoint();
            thread_->SetExtraData(progress);
        }
        if (beat_) beat_();
        BeginWork();
        return !MustEnd();
    }
    // Of a step that first had to wait for others.
    void BeginWork() { workSince_ = platform::TickMicros(); }
    // What the step has found to do.
    void Show(int progress) {
        if (thread_) thread_->SetExtraData(progress);
    }
    void Pause(int millis) {
        if (beat_) beat_();
        if (pauses_) platform::Sleep(millis);
    }
    // The same behind each step of long work, but only once they have taken some time since the last pause:
    // however many securities there are, most of the time is work.
    void Yield(int millis) {
        constexpr uint64_t kWorkMicros = 50'000;
        workMicros_ += platform::TickMicros() - workSince_;
        if (workMicros_ < kWorkMicros) return;
        Pause(millis);
        workMicros_ = 0;
    }
    // The thread is asked to end, or its work on the market: then nothing is wrong with what isn't finished.
    bool MustEnd() const { return platform::StopRequested() || (isWithdrawn_ && isWithdrawn_()); }

private:
    MThread* thread_ = nullptr;
    std::function<void()> beat_;
    std::function<bool()> isWithdrawn_;
    bool pauses_ = true;
    uint64_t workSince_ = 0;
    uint64_t workMicros_ = 0;
};

}  // namespace transcoder
