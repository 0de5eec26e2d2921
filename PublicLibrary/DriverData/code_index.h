// Finds the positions of a table by the six characters of a code. The table owns it and keeps it under its
// own lock. Only Reserve allocates.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace driverdata {

class CodeIndex {
public:
    static constexpr int32_t kAbsent = -1;

    // Room for so many positions. Those that it had keep their codes.
    void Reserve(size_t positions);
    void Clear();

    // Gives a position another code. One of zeros alone is none, and is never found.
    void Set(size_t position, std::string_view code);
    // The first position with this code.
    int32_t Find(std::string_view code) const;

private:
    // The positions of a bucket are chained from the last one to the first, so that an append is quick.
    struct Entry {
        uint64_t key = 0;
        int32_t previous = kAbsent;
    };

    int32_t& BucketOf(uint64_t key) { return buckets_[BucketNumber(key)]; }
    size_t BucketNumber(uint64_t key) const;
    // The link that leads to the position, or past it when it isn't in the chain.
    int32_t& LinkTo(size_t position, uint64_t key);

    std::vector<Entry> entries_;
    std::vector<int32_t> buckets_;
};

}  // namespace driverdata
