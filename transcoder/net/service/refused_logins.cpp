#include "transcoder/net/service/refused_logins.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"

namespace transcoder {

void RefusedLogins::Add(const std::string& address, std::string_view name) {
    const std::scoped_lock hold(lock_);
    if (addresses_.size() == kMostAddresses && !addresses_.contains(address))
        addresses_.erase(std::ranges::min_element(addresses_, {},
                                                  [](const auto& entry) { return entry.second.waitsUntil; }));
    Entry& entry = addresses_[address];
    entry.name = name;
    ++entry.refusals;
    entry.hasNews = true;
    entry.waitsUntil = platform::TickMillis() + kWaitMillis;
}

int RefusedLogins::MillisToWait(const std::string& address) {
    const std::scoped_lock hold(lock_);
    const auto found = addresses_.find(address);
    const uint64_t now = platform::TickMillis();
    return found == addresses_.end() || found->second.waitsUntil <= now
               ? 0
               : static_cast<int>(found->second.waitsUntil - now);
}

std::vector<RefusedLogins::Count> RefusedLogins::TakeNews() {
    const std::scoped_lock hold(lock_);
    std::vector<Count> news;
    for (auto& [address, entry] : addresses_)
        if (std::exchange(entry.hasNews, false)) news.push_back({address, entry.name, entry.refusals});
    return news;
}

}  // namespace transcoder
