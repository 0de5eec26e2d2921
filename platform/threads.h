// Threads that end by request, and the waits that such a request ends early.
//
// A stop request is known to the thread itself: StopRequested tells it, every Sleep and every Wait of an
// Event or a Semaphore ends at once with the result of a time-out, and so do the waits for sockets. No thread
// is ever killed.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "platform/errors.h"

namespace platform {

constexpr int kForever = -1;

enum class WaitResult { kSignalled = 0, kTimeout = 258 };

struct ThreadState;

// Its operations may be called from any thread. An owner declares it behind what its body uses, so that it
// ends first.
class Thread {
public:
    using Body = std::function<void()>;

    Thread();
    // Asks the thread to stop and waits however long it takes.
    ~Thread();
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    // Refused with an error while an earlier thread of this object has not ended. A suspended one waits for
    // Resume before it runs its body. The name is what debuggers and process lists show.
    Result Start(const std::string& name, Body body, bool suspended = false);
    void RequestStop();
    // True before the first Start and from a stop request to the next Start.
    bool IsStopRequested() const;
    // True when the thread has ended (or there is none), which then is joined. A stop request to the caller
    // does not end this wait.
    bool WaitForEnd(int millis);
    // True from Start until the thread was joined.
    bool Exists() const;
    // The system's number of the thread; 0 without one.
    uint32_t GetId() const;

    // The thread parks at its next CheckPoint, Sleep or start, until Resume or a stop request.
    void Suspend();
    void Resume();
    bool IsSuspended() const;

    // Parks the calling thread while it is suspended.
    static void CheckPoint();

    // From -20 to 19; a higher one leaves the processor to others. Lowering it takes a right of the process.
    Result SetNiceness(int niceness);
    // 0 without a thread.
    int GetNiceness() const;

private:
    std::unique_ptr<ThreadState> state_;
};

// A thread that nobody owns, stops or waits for, with at least so many bytes of stack.
Result StartDetachedThread(size_t stackBytes, Thread::Body body, uint32_t& id);
// Ends a thread that was started here as if its body had returned: the destructors on its stack run. A
// handler on the way that catches everything must throw it on.
[[noreturn]] void EndThisThread();

// Of the calling thread; false in a thread that no Thread object started.
bool StopRequested();
// A descriptor for poll that becomes readable with the stop request and stays so; -1 in a thread that no
// Thread object started. Not to be read or closed.
int StopHandle();
uint32_t CurrentThreadId();

// Waits at the pace of the wall time. False when a stop request ended it early.
bool Sleep(int64_t millis);
// Waits in real time, for time-outs of sockets and stops.
bool SleepReal(int64_t millis);
// Gives up the processor.
void Yield();

// A counter to wait for. Waits are in real time; kForever waits without end.
class Semaphore {
public:
    Semaphore(int initial, int maximum) : count_(initial), maximum_(maximum) {}

    // False, with nothing changed, when the count would pass the maximum.
    bool Release(int count = 1);
    WaitResult Wait(int millis);

private:
    std::mutex mutex_;
    std::condition_variable_any changed_;
    int count_;
    const int maximum_;
};

// Auto-reset: one Set releases one waiter, the present or the next. Manual: stays set until Reset.
class Event {
public:
    enum class Kind { kAutoReset, kManualReset };

    explicit Event(Kind kind = Kind::kAutoReset) : kind_(kind) {}

    void Set();
    void Reset();
    WaitResult Wait(int millis);

private:
    std::mutex mutex_;
    std::condition_variable_any changed_;
    const Kind kind_;
    bool set_ = false;
};

// Counts the threads that may be waiting inside an object, so that its destructor can see them out first.
class Visitors {
public:
    // Its end is the last that a thread does with the object.
    class Visit {
    public:
        explicit Visit(Visitors& visitors) : count_(visitors.count_) { ++count_; }
        ~Visit() { --count_; }
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;

    private:
        std::atomic<int>& count_;
    };

    template <class Wake>
    void SeeOut(Wake wake) const {
        while (count_ > 0) {
            wake();
            Yield();
        }
    }

private:
    std::atomic<int> count_ = 0;
};

}  // namespace platform
