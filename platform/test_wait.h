// For tests: waiting for other threads.
#pragma once

#include <chrono>
#include <thread>

namespace platform {

// In real time, whatever the test's clock does. False when it has not come true after a minute.
template <class Condition>
bool Eventually(Condition condition) {
    for (int tries = 0; tries < 60'000; ++tries) {
        if (condition()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
}

}  // namespace platform
