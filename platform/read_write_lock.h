// A lock for many readers or one writer. Writers go first: a reader that comes while a writer waits queues
// behind it, and the last to leave hands the lock to one writer or else to all waiting readers at once. Only
// classes that the two base libraries have for callers outside use it.
//
// Like a mutex it is held for short times only, so a stop request does not end the wait for it.
#pragma once

#include <condition_variable>
#include <mutex>

#include "platform/threads.h"

namespace platform {

class ReadWriteLock {
public:
    // False on time-out, in real milliseconds.
    bool LockRead(int millis = kForever);
    bool LockWrite(int millis = kForever);
    // Ends a hold of either kind, for reading or for writing.
    void Unlock();

private:
    bool AwaitAdmission(int& admitted, std::unique_lock<std::mutex>& lock, int millis);
    void AdmitReaders();

    std::mutex mutex_;
    std::condition_variable changed_;
    // Readers inside; -1 for a writer.
    int holders_ = 0;
    int waitingReaders_ = 0;
    int waitingWriters_ = 0;
    // Already counted as holders, but not awake yet.
    int admittedReaders_ = 0;
    int admittedWriters_ = 0;
};

}  // namespace platform
