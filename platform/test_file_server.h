// For tests: an office's file server that stumbles now and then. A folder of this process stands for it.
#pragma once

#include <chrono>
#include <climits>
#include <mutex>
#include <thread>

#include "platform/test_disk.h"

namespace platform {

class TestFileServer : public TestDisk {
public:
    // For a time it lets all calls wait, fails them or grants no rights; or it fails a number of calls.
    enum class Mood { kSilent, kFails, kRefuses, kFailsCalls };

    // It begins with one of the calls for what has the folder in its path, and holds for so long: in
    // milliseconds of real time, or in calls. These can fail several times, a period of calls apart.
    TestFileServer(std::string folder, Mood mood, int firstCall, int length, int times = 1,
                   int period = INT_MAX)
        : folder_(std::move(folder)),
          mood_(mood),
          firstCall_(firstCall),
          length_(length),
          times_(times),
          period_(period) {}

    int CountCalls() const { return calls_; }

private:
    using Clock = std::chrono::steady_clock;

    bool Fails(const FileCall& call) override {
        if (call.Path().find(folder_) == std::string::npos) return false;
        const int passed = ++calls_ - firstCall_;
        if (passed < 0) return false;
        if (mood_ == Mood::kFailsCalls) {
            if (passed / period_ >= times_ || passed % period_ >= length_) return false;
        } else {
            std::call_once(begins_, [&] { end_ = Clock::now() + std::chrono::milliseconds(length_); });
            const Clock::duration left = end_ - Clock::now();
            if (left.count() <= 0) return false;
            if (mood_ == Mood::kSilent) {
                std::this_thread::sleep_for(left);
                return false;
            }
        }
        errno = mood_ == Mood::kRefuses ? EACCES : ESTALE;
        return true;
    }

    const std::string folder_;
    const Mood mood_;
    const int firstCall_;
    const int length_;
    const int times_;
    const int period_;
    std::atomic<int> calls_ = 0;
    std::once_flag begins_;
    Clock::time_point end_;
};

}  // namespace platform
