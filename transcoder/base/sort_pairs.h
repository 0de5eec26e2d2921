// Sorts keys together with the payload that belongs to each, as the rankings of the daily report need it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <tuple>
#include <utility>
#include <vector>

namespace transcoder {

// Equal keys keep their order.
template <class Key>
void SortPairs(int32_t* payloads, Key* keys, size_t count, bool descending) {
    std::vector<std::pair<Key, int32_t>> pairs(count);
    for (size_t i = 0; i < count; ++i) pairs[i] = {keys[i], payloads[i]};
    std::stable_sort(pairs.begin(), pairs.end(), [descending](const auto& a, const auto& b) {
        return descending ? a.first > b.first : a.first < b.first;
    });
    for (size_t i = 0; i < count; ++i) std::tie(keys[i], payloads[i]) = pairs[i];
}

}  // namespace transcoder
