// Keeps a request that the data service failed from being repeated at once: each would hold the key loop up
// for its time-out. One for each kind of request.
#pragma once

#include "platform/clock.h"
#include "terminal/core/base/data_service.h"

namespace terminal {

class RequestPause {
public:
    static constexpr uint64_t kMillis = 5000;

    // The request takes the key and gives an optional. Nothing while it pauses for this security.
    template <class Request>
    auto Ask(const StockKey& key, Request request) -> decltype(request(key)) {
        if (key == failed_ && platform::TickMillis() - failedMillis_ < kMillis) return {};
        auto answer = request(key);
        if (!answer) {
            failed_ = key;
            failedMillis_ = platform::TickMillis();
        }
        return answer;
    }

private:
    std::optional<StockKey> failed_;
    uint64_t failedMillis_ = 0;
};

}  // namespace terminal
