// "rukbig", the short-term alerts of a market's day: an array of these in the order in which they were
// raised, nothing else.
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

#pragma pack(push, 1)
// What the file and the LAN broadcast both tell of an alert.
struct ShortAlert {
    // HHMMSS, less the market's delay.
    uint32_t time;
    // Followed by blanks.
    char code[6];
    // In the security's price unit.
    uint32_t price;
    // What the quote that raised it added to the day: shares, not packed, and yuan.
    int32_t volume;
    float amount;
    // Followed by blanks.
    char text[8];
};

struct AlertRecord {
    ShortAlert alert;
    uint8_t reserved[2];
};
#pragma pack(pop)
static_assert(offsetof(ShortAlert, price) == 10 && offsetof(ShortAlert, text) == 22);
static_assert(sizeof(AlertRecord) == 32);

}  // namespace common
