// For tests: waiting for other threads, and the lines of a report.
#pragma once

#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/line_callback.h"
#include "platform/test_wait.h"
#include "platform/threads.h"

namespace engine {

using platform::Eventually;

// A thread that has come to rest in the first wait of its body, or has ended, when the constructor returns.
class WaitingThread {
public:
    explicit WaitingThread(const std::function<void()>& body) {
        std::atomic<uint32_t> id = 0;
        thread_ = std::jthread([&id, body] {
            id = platform::CurrentThreadId();
            body();
        });
        int restsSeen = 0;
        Eventually([&] {
            restsSeen = id != 0 && IsAtRest(id) ? restsSeen + 1 : 0;
            return restsSeen == kRestsToBeSure;
        });
    }
    void Join() { thread_.join(); }

private:
    // A single rest may be a short wait on the way, such as for memory.
    static constexpr int kRestsToBeSure = 5;

    static bool IsAtRest(uint32_t id) {
        std::string status;
        std::getline(std::ifstream("/proc/self/task/" + std::to_string(id) + "/stat"), status);
        return status.empty() || status.find(") S ") != status.npos;
    }

    std::jthread thread_;
};

using Lines = std::vector<std::string>;

inline LineCallback Into(Lines& lines) {
    return [&lines](const char* line) { lines.push_back(line); };
}

}  // namespace engine
