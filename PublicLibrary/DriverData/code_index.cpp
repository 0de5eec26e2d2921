#include "PublicLibrary/DriverData/code_index.h"

#include <algorithm>
#include <bit>

namespace driverdata {
namespace {

constexpr size_t kCodeLength = 6;

uint64_t KeyOf(std::string_view code) {
    uint64_t key = 0;
    code.copy(reinterpret_cast<char*>(&key), kCodeLength);
    return key;
}

}  // namespace

void CodeIndex::Reserve(size_t positions) {
    if (positions <= entries_.size()) return;
    std::vector<Entry> entries(positions);
    std::vector<int32_t> buckets(std::bit_ceil(positions), kAbsent);
    entries.swap(entries_);
    buckets.swap(buckets_);
    for (size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].key == 0) continue;
        int32_t& bucket = BucketOf(entries[i].key);
        entries_[i] = {entries[i].key, bucket};
        bucket = static_cast<int32_t>(i);
    }
}

void CodeIndex::Clear() {
    std::ranges::fill(entries_, Entry{});
    std::ranges::fill(buckets_, kAbsent);
}

void CodeIndex::Set(size_t position, std::string_view code) {
    Entry& entry = entries_[position];
    const uint64_t key = KeyOf(code);
    if (entry.key == key) return;
    if (entry.key != 0) LinkTo(position, entry.key) = entry.previous;
    entry = {key, kAbsent};
    if (key == 0) return;
    int32_t& link = LinkTo(position, key);
    entry.previous = link;
    link = static_cast<int32_t>(position);
}

int32_t CodeIndex::Find(std::string_view code) const {
    const uint64_t key = KeyOf(code);
    int32_t found = kAbsent;
    if (key == 0 || buckets_.empty()) return found;
    for (int32_t i = buckets_[BucketNumber(key)]; i != kAbsent; i = entries_[i].previous)
        if (entries_[i].key == key) found = i;
    return found;
}

size_t CodeIndex::BucketNumber(uint64_t key) const {
    // Spreads neighbouring codes over the high half, whatever their last characters.
    constexpr uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    return key * kGoldenRatio >> 32 & (buckets_.size() - 1);
}

int32_t& CodeIndex::LinkTo(size_t position, uint64_t key) {
    int32_t* link = &BucketOf(key);
    while (*link > static_cast<int32_t>(position)) link = &entries_[*link].previous;
    return *link;
}

}  // namespace driverdata
