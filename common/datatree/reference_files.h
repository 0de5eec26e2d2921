// The side tables in a market's realtime folder. "cdrcx", "cpxx" and "cpxxdaywork" are a head and their
// records; "szzqgz.dat" has valuations and nothing else.
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct SideTableHead {
    // The trading date, YYYYMMDD.
    int32_t date;
    int32_t count;
    uint8_t reserved[8];
};

// "szzqgz.dat".
struct BondValuation {
    char code[6];
    int32_t value;
    uint8_t reserved[6];
};

// "cdrcx".
struct CdrItem {
    char code[6];
    // 'C', 'c', 'A' or 'a'.
    char kind;
    // '0' or '1'.
    char flags[2];
    uint8_t reserved[3];
};

// "cpxx": a product of the Shanghai-London connect scheme.
struct HltRecord {
    char code[6];
    uint8_t reserved1[289];
    // Change during the day.
    int32_t values[2];
};

// "cpxxdaywork".
struct HltClosing {
    char code[6];
    char name[20];
    uint8_t reserved[169];
};
#pragma pack(pop)
static_assert(sizeof(SideTableHead) == 16 && sizeof(BondValuation) == 16 && sizeof(CdrItem) == 12);
static_assert(sizeof(HltRecord) == 303 && offsetof(HltRecord, values) == 295 && sizeof(HltClosing) == 195);

}  // namespace common
