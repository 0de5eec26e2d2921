// The thread "MsgTimer". On request it deletes old announcement files and counts the rest; twice an hour it
// looks whether the tips text has changed. What the operator should hear of waits here for the window. For
// any thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>

#include "transcoder/base/thread.h"

namespace transcoder {

class MsgTimer {
public:
    static constexpr int kNotCounted = -1;

    explicit MsgTimer(std::string dataRoot);

    void Start();
    void Stop();
    // What the thread does five times a second.
    void Pass();

    void RequestPruning();
    // Files kept by the latest pruning.
    int GetFileCount() const;

    // Each gives its news once: the path of a file that could not be deleted, that too many files remain, a
    // new tips text.
    std::optional<std::string> TakeFailedDelete();
    bool TakeCleanupAdvice();
    std::optional<std::string> TakeTips();
    // As the file has them now; empty without one.
    std::string ReadTips() const;

private:
    void Prune();
    void ReloadTips();

    const std::string dataRoot_;
    const std::string tipsPath_;
    std::atomic<bool> isPruningRequested_ = false;
    std::atomic<int> fileCount_ = kNotCounted;
    std::atomic<bool> advisesCleanup_ = false;
    std::mutex newsLock_;
    std::optional<std::string> failedDelete_;
    std::optional<std::string> tips_;

    // For the thread: the half hour of its latest look, counted from 1970, and the file time up to which tips
    // are no news.
    int64_t lookedHalfHour_;
    int64_t tipsNanoseconds_;

    MThread thread_;
};

}  // namespace transcoder
