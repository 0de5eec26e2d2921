// What the Hong Kong feed sends beside its quotes. Each is the body of a 128-byte record, and goes on to the
// LAN as it came.
#pragma once

#include <cstdint>

namespace common {

// Types of the feed's records. Its quotes have those of the LAN broadcast, but for the last category's, which
// the broker queues have taken.
constexpr uint8_t kHkFeedBrokerQueue = 0x3F;
constexpr uint8_t kHkFeedStatic = 0xF7;
constexpr uint8_t kHkFeedTicks = 0xF9;

#pragma pack(push, 1)
// The brokers that wait on one side of a stock's book.
struct HkBrokerQueue {
    char code[6];
    // 0, or any other value for the second side.
    uint8_t side;
    uint8_t flag;
    uint8_t queue[81];
};

struct HkStaticAddition {
    uint8_t reserved[2];
    char code[6];
    uint8_t data[100];
};

struct HkTrade {
    char code[6];
    // HHMM.
    int16_t time;
    // Of this trade alone.
    uint32_t volume;
    int32_t price;
    char type;
};

struct HkTickPacket {
    static constexpr int kMaximum = 6;

    uint16_t count;
    HkTrade trades[kMaximum];
    uint8_t reserved[16];
};
#pragma pack(pop)
static_assert(sizeof(HkBrokerQueue) == 89 && sizeof(HkStaticAddition) == 108);
static_assert(sizeof(HkTrade) == 17 && sizeof(HkTickPacket) == 120);

}  // namespace common
