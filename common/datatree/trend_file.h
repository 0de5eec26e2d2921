// The minute series of a day: "rukhisn" (prices and order-book sums), "rukvbs" (volumes of the order book),
// "rukhisn2" and "rukhisn3" (minute bars of indexes and stocks). Where a record lies is told by
// realtime_layout.h.
#pragma once

#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct TrendRecord {
    uint32_t price;
    // Of the day so far, packed.
    uint32_t volume;
    float amount;
    // All levels of the book, packed; of an index its members', as they are.
    uint32_t bidVolume;
    uint32_t askVolume;
    union {
        // Of a stock.
        uint32_t refValue;
        // Of an index: its members.
        struct {
            uint16_t rising;
            uint16_t falling;
        };
    };
    int16_t averageChange;
    int16_t riseStrength;
    int16_t fallStrength;
    int32_t advanceDeclineLine;
};

// What a stock has in the rows of "rukhisn".
struct StockTrendRecord {
    uint32_t price;
    uint32_t bidVolume;
    uint32_t askVolume;
};

// All packed.
struct VolumeRecord {
    // Levels 1 to 5.
    uint32_t bidVolume;
    uint32_t askVolume;
    uint32_t totalBidVolume;
    uint32_t totalAskVolume;
};

struct MinuteBar {
    uint32_t open;
    uint32_t high;
    uint32_t low;
};
#pragma pack(pop)
static_assert(sizeof(TrendRecord) == 34);
static_assert(sizeof(StockTrendRecord) == 12);
static_assert(sizeof(VolumeRecord) == 16);
static_assert(sizeof(MinuteBar) == 12);

// Stocks of a series category keep a series of their own in "rukhisn", of the first bytes of a TrendRecord.
constexpr int kSeriesTrendSize = 24;
// The futures' files, which others write, hold nothing but series. A record has the same first bytes, with
// the open interest for TrendRecord::refValue.
constexpr int kFuturesTrendSize = 28;

}  // namespace common
