// The items of the Level-2 lists as the data service sends them to terminals. Times are seconds since
// 08:00:00.
#pragma once

#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct TickItem {
    uint16_t seconds;
    int32_t price;
    uint32_t volume;
};

struct SeqTickItem {
    int32_t sequence;
    TickItem tick;
};

struct Level2OrderRecord {
    static constexpr uint8_t kBuy = 0;
    static constexpr uint8_t kSell = 1;
    static constexpr uint8_t kOther = 255;

    // Orders of the security before this one.
    int32_t number;
    uint16_t seconds;
    int32_t price;
    // Packed.
    uint32_t volume;
    uint8_t side;
};

struct CancelDetailItem {
    uint8_t isBuy;
    // When the order was given, and when the row came that told of its cancellation.
    uint16_t orderSeconds;
    uint16_t rowSeconds;
    int32_t price;
    uint32_t volume;
};
#pragma pack(pop)
static_assert(sizeof(TickItem) == 10 && sizeof(SeqTickItem) == 14);
static_assert(sizeof(Level2OrderRecord) == 15 && sizeof(CancelDetailItem) == 13);

}  // namespace common
