// "l2mdx.lock" beside a market's files: which transcoders are there for the market, and whether one of them
// works on it. Locks on single bytes tell that, so that what a dead one has left is free by itself. They lie
// where nobody reads: some file servers refuse that for what is locked.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace common {

// The byte that is locked by who works on the market, or by one that hangs and that he has got past. Programs
// of before do so too, and have their rows in the 4 KB around it, which nobody reads any more.
constexpr int64_t kMarketLockHolder = 8;
constexpr int64_t kMarketLockRows = 4096;

#pragma pack(push, 1)
// A transcoder's, while it has locked the byte for it.
struct MarketLockRow {
    // As in its status records. 0 in a row that nobody has had.
    uint32_t customerNumber = 0;
    uint32_t runStamp = 0;
    uint8_t isSpare = 0;
    // 0: no quotes; 1: they come and go; 2: it has them.
    uint8_t supply = 0;
    uint8_t hasMarket = 0;
    uint8_t reserved1[5]{};
    // Another one whenever the row is written, which who hangs doesn't do.
    uint64_t beat = 0;
    uint8_t reserved2[8]{};

    // Whether both are of the same run of a transcoder.
    constexpr bool IsOfRun(const MarketLockRow& other) const {
        return customerNumber == other.customerNumber && runStamp == other.runStamp;
    }
};
#pragma pack(pop)
static_assert(sizeof(MarketLockRow) == 32);

using MarketLockRows = std::array<MarketLockRow, 8>;

// What is read at once.
struct MarketLockTable {
    MarketLockRows rows;
    // Of who took the market last, as it was then.
    MarketLockRow taker;
};
static_assert(sizeof(MarketLockTable) == 288);
constexpr int64_t kMarketLockTaker = kMarketLockRows + int64_t{offsetof(MarketLockTable, taker)};

}  // namespace common
