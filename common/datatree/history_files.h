// The files under "sysdata\history\<market>": the lines of each security ("day", "min", "1mn"), its ex-rights
// events ("WEIGHT"), and the figures that each close makes of them for the whole market ("CDPTBP",
// "hisstat"). Prices are in the security's price unit.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/packed_date.h"

namespace common {

constexpr int kCdptbpDays = 5;

#pragma pack(push, 1)
// A line file is an array of these in the order of their keys, nothing else.
struct DayLineRecord {
    // Of a day YYYYMMDD; of a minute bar the PackedDateTime of its last minute.
    int32_t key;
    uint32_t open;
    uint32_t high;
    uint32_t low;
    uint32_t close;
    // Of a day in thousands of yuan, of a minute bar in hundreds.
    uint32_t amount;
    // In trading units, not packed.
    uint32_t volume;
    int32_t reserved;
    union {
        // Of an index: its members.
        struct {
            uint16_t rising;
            uint16_t falling;
        };
        // Of the day of a bond and of some funds: the security's first ratio.
        uint32_t ratio;
    };
    // Of the day of a bond: its first ratio again.
    int32_t bondRatio;
};

// A weight file is an array of these, oldest first. It comes from outside.
struct WeightRecord {
    PackedDateTime date;
    // For 10 shares; shares in ten-thousandths.
    int32_t bonusShares;
    int32_t rightsShares;
    int32_t rightsPrice;
    int32_t dividend;
    int32_t capitalisationShares;
    // In thousandths: a positive one divides the price, a negative one multiplies it.
    int32_t split;
    uint32_t tradableShares;
    uint8_t reserved[3];
    // Without it the split counts only in Hong Kong.
    uint8_t hasSplit;
};

// "CDPTBP" begins with it; a record follows for each stock that has a day line, in the order of positions.
struct CdptbpHead {
    // YYYYMMDD, twice.
    int32_t dates[2];
};

// Reference prices for the next day, none below 0.
struct CdptbpRecord {
    static constexpr uint8_t kRising = 0xFF;

    // Followed by blanks.
    char code[6];
    int32_t upperPivot3;
    int32_t upperPivot1;
    int32_t pivot;
    int32_t lowerPivot1;
    int32_t lowerPivot3;
    // kRising or 0.
    uint8_t trend;
    int32_t turningPrice;
    int32_t lowAction;
    int32_t nearHigh;
    int32_t highAction;
    int32_t nearLow;
    // The last days, newest first; 0 for those that the day line lacks. Volumes are shares, packed.
    uint32_t volumes[kCdptbpDays];
    uint32_t opens[kCdptbpDays];
    uint32_t highs[kCdptbpDays];
    uint32_t lows[kCdptbpDays];
    uint32_t closes[kCdptbpDays];
};

// "hisstat" begins with it; a record follows for each position.
struct HisStatHead {
    // YYYYMMDD.
    int32_t date;
    int32_t reserved;
};

struct HisStatRecord {
    static constexpr int32_t kUnknown = -1;

    // Followed by zeros.
    char code[6];
    // The volatility of a year in ten-thousandths of a percent.
    int32_t wave;
    uint8_t reserved[22];
};
#pragma pack(pop)
static_assert(sizeof(DayLineRecord) == 40 && offsetof(DayLineRecord, ratio) == 32);
static_assert(sizeof(WeightRecord) == 36 && offsetof(WeightRecord, split) == 24);
static_assert(sizeof(CdptbpHead) == 8 && sizeof(CdptbpRecord) == 147);
static_assert(offsetof(CdptbpRecord, trend) == 26 && offsetof(CdptbpRecord, volumes) == 47);
static_assert(sizeof(HisStatHead) == 8 && sizeof(HisStatRecord) == 32);

}  // namespace common
