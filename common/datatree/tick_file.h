// "ruktran" ("ruktrann" for Hong Kong): the trades of a day, in equal blocks that are chained for each stock.
// A block is a TickBlockHead and room for as many TickRecords as "rukinfo" says. A price that came without a
// trade, as the exchange's closing price may, has a tick with the volume of the one before.
#pragma once

#include <cstdint>

#include "common/uint24.h"

namespace common {

#pragma pack(push, 1)
struct TickBlockHead {
    static constexpr int32_t kNone = -1;

    uint16_t count;
    // Offset of the stock's next block in the file.
    int32_t next;
};

struct TickRecord {
    static constexpr int16_t kNoPrice = -0x8000;
    // Cut to 16 bits.
    static constexpr int16_t Over(uint32_t last, uint32_t best) {
        return best == 0 ? kNoPrice : static_cast<int16_t>(int64_t{last} - best);
    }

    // As an unsigned number; in Hong Kong before the open the minutes to it, negative.
    uint16_t trendIndex;
    Uint24 price;
    // The day's volume, packed, and amount after the trade. A tick from the trade list of the Hong Kong
    // source has that trade's own volume, and no amount.
    uint32_t volume;
    float amount;
    // The price less the best bid and ask, or kNoPrice.
    int16_t overBid;
    int16_t overAsk;
    union {
        Uint24 tradeCount;
        // From the trade list of Hong Kong: the trade's type, and its minute in seconds since 06:00.
        struct {
            char tradeType;
            uint16_t secondsFrom6;
        };
    };
};

// What the futures' file, which others write, has in place of a TickRecord.
struct FuturesTickRecord {
    int16_t trendIndex;
    int32_t price;
    uint32_t volume;
    float amount;
    int32_t bid;
    int32_t ask;
    int32_t openInterest;
    uint8_t reserved[2];
};
#pragma pack(pop)
static_assert(sizeof(TickBlockHead) == 6);
static_assert(sizeof(TickRecord) == 20 && sizeof(FuturesTickRecord) == 28);

}  // namespace common
