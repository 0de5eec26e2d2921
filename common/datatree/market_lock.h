// "l2mdx.lock" beside a market's files: which transcoders are there for the market, and whether one of them
// works on it. Locks on single bytes tell that, so that what a dead one has left is free by itself. Nobody
// reads what is locked, as some file servers refuse that.
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

constexpr int kMarketLockRows = 8;

#pragma pack(push, 1)
// A transcoder's, while it has locked the row's byte.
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
};

struct MarketLockFile {
    // Changes every 20 seconds while the market's holder is at work.
    uint64_t beat = 0;
    // Locked by who works on the market, as programs of before do too.
    uint8_t holder = 0;
    // Theirs, which they read and lock.
    uint8_t reserved[279]{};
    MarketLockRow rows[kMarketLockRows]{};
};
#pragma pack(pop)
static_assert(sizeof(MarketLockRow) == 32);
static_assert(offsetof(MarketLockFile, rows) == 288 && sizeof(MarketLockFile) == 544);

// The other locks, counted from where those of all files lie: of who looks for a free row, and of the rows.
constexpr int kMarketLockNewcomer = 0;
constexpr int kMarketLockFirstRow = 1;

}  // namespace common
