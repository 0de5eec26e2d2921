// Keeps the few values that were asked for last, so that each is made only once.
#pragma once

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace terminal {

template <class Key, class Value>
class LastUsed {
public:
    explicit LastUsed(size_t capacity) : capacity_(capacity) {}

    // Made by the function unless it is kept. Null when the function gives nothing, which it is asked for
    // again the next time. Valid until the next call.
    template <class Make>
    const Value* Get(const Key& key, Make make) {
        auto found = std::ranges::find(kept_, key, &Entry::first);
        if (found == kept_.end()) {
            std::optional<Value> made = make();
            if (!made) return nullptr;
            if (kept_.size() == capacity_) kept_.pop_back();
            found = kept_.emplace(kept_.end(), key, std::move(*made));
        }
        std::rotate(kept_.begin(), found, found + 1);
        return &kept_.front().second;
    }

private:
    using Entry = std::pair<Key, Value>;

    const size_t capacity_;
    // The last one that was asked for is the first.
    std::vector<Entry> kept_;
};

}  // namespace terminal
