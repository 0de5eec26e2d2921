// For tests: waiting for other threads.
#pragma once

#include <chrono>
#include <thread>

namespace platform {

// In real time, whatever the test's clock does, with a rest between two looks. False when it has not come
// true after a minute.
template <class Condition>
bool Eventually(Condition condition, std::chrono::milliseconds rest = std::chrono::milliseconds(1)) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (std::chrono::steady_clock::now() >= limit) return false;
        std::this_thread::sleep_for(rest);
    }
    return true;
}

}  // namespace platform
