#include "platform/read_write_lock.h"

#include <chrono>

namespace platform {

bool ReadWriteLock::LockRead(int millis) {
    std::unique_lock lock(mutex_);
    if (holders_ >= 0 && waitingWriters_ == 0) {
        ++holders_;
        return true;
    }
    ++waitingReaders_;
    if (AwaitAdmission(admittedReaders_, lock, millis)) return true;
    --waitingReaders_;
    return false;
}

bool ReadWriteLock::LockWrite(int millis) {
    std::unique_lock lock(mutex_);
    if (holders_ == 0) {
        holders_ = -1;
        return true;
    }
    ++waitingWriters_;
    if (AwaitAdmission(admittedWriters_, lock, millis)) return true;
    --waitingWriters_;
    // Readers may have queued behind this writer alone.
    if (waitingWriters_ == 0 && holders_ > 0) AdmitReaders();
    return false;
}

void ReadWriteLock::Unlock() {
    std::lock_guard lock(mutex_);
    holders_ = holders_ > 0 ? holders_ - 1 : 0;
    if (holders_ > 0) return;
    if (waitingWriters_ == 0) return AdmitReaders();
    holders_ = -1;
    --waitingWriters_;
    ++admittedWriters_;
    changed_.notify_all();
}

bool ReadWriteLock::AwaitAdmission(int& admitted, std::unique_lock<std::mutex>& lock, int millis) {
    const auto isAdmitted = [&] { return admitted > 0; };
    if (millis == kForever) {
        changed_.wait(lock, isAdmitted);
    } else if (!changed_.wait_for(lock, std::chrono::milliseconds(millis), isAdmitted)) {
        return false;
    }
    --admitted;
    return true;
}

void ReadWriteLock::AdmitReaders() {
    holders_ += waitingReaders_;
    admittedReaders_ += waitingReaders_;
    waitingReaders_ = 0;
    changed_.notify_all();
}

}  // namespace platform
