// Counts events by the minutes and the days of the wall time. Any thread may call anything.
#pragma once

#include <array>
#include <cstdint>
#include <mutex>

namespace engine {

class MMinuteCounter {
public:
    void Add(uint32_t events = 1);
    void Reset();

    // The last whole minute.
    uint32_t GetLastMinute() const;
    // The present minute and the nine before it.
    uint32_t GetLastTenMinutes() const;
    uint64_t GetDayTotal() const;

private:
    struct Minute {
        // Since 1970.
        int64_t number = 0;
        uint32_t events = 0;
    };

    uint32_t CountBetween(int64_t first, int64_t last) const;

    mutable std::mutex mutex_;
    std::array<Minute, 10> minutes_;
    int32_t date_ = 0;
    uint64_t dayTotal_ = 0;
};

// What became of the sends that did not go out at once.
struct SendCounters {
    void Reset() {
        for (MMinuteCounter* counter : {&errors, &retries, &failures}) counter->Reset();
    }

    // The link was gone or broken.
    MMinuteCounter errors;
    // The link's queue was full.
    MMinuteCounter retries;
    // It was still full at the last attempt.
    MMinuteCounter failures;
};

}  // namespace engine
