// The thread "MsgTimer". On request it deletes old announcement files and counts the rest; twice an hour it
// looks whether the tips text has changed. What the operator should hear of waits here for the window. For
// any thread.
#pragma once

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
    MThread thread_;
};

}  // namespace transcoder
