// The end of a screen's wait, in real time.
#pragma once

#include <algorithm>
#include <climits>

#include "platform/clock.h"
#include "platform/threads.h"

namespace platform {

class Deadline {
public:
    // kForever never comes.
    explicit Deadline(int millis) : tick_(millis == kForever ? INT64_MAX : Now() + millis) {}

    int MillisLeft() const { return static_cast<int>(std::clamp<int64_t>(tick_ - Now(), 0, INT_MAX)); }
    bool HasCome() const { return MillisLeft() == 0; }

private:
    static int64_t Now() { return static_cast<int64_t>(TickMillis()); }

    int64_t tick_;
};

}  // namespace platform
