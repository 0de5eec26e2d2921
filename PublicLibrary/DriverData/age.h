// Real time since something last came. Any thread may call anything.
#pragma once

#include <atomic>

#include "platform/clock.h"

namespace driverdata {

class Age {
public:
    void Restart() { since_ = platform::TickMillis(); }
    int64_t GetMillis() const { return static_cast<int64_t>(platform::TickMillis() - since_); }

private:
    std::atomic<uint64_t> since_ = platform::TickMillis();
};

}  // namespace driverdata
