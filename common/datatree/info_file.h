// "rukinfo", the table of contents of a market's realtime files, and "rukhistrade", the trading periods that
// a category had up to some day.
#pragma once

#include <cstdint>

#include "common/datatree/markets.h"
#include "common/datatree/trading_periods.h"

namespace common {

constexpr int kTicksPerBlock = 500;

#pragma pack(push, 1)
struct InfoCategory {
    char name[8];
    uint16_t stockCount;
    // Stock position of the first; 0 for categories 0 and 1.
    uint16_t firstStock;
    TradingPeriods periods;
    // Shares of a lot; 0 is read as 100.
    uint16_t tradingUnit;
    uint8_t decimals;
    uint16_t trendCount;
    // Of the minute in InfoFile::time.
    uint16_t trendIndex;
    uint16_t priceUnit;
    uint8_t reserved1;
    // 1 for a category that is shown as futures are. The transcoder has none.
    uint8_t futuresStyle;
    uint8_t reserved2[24];
};

struct InfoFile {
    // YYYYMMDD and HHMM.
    int32_t date;
    uint16_t time;
    uint8_t categoryCount;
    uint8_t indexCountLow;
    uint16_t stockCount;
    // In one block of the tick file.
    uint16_t ticksPerBlock;
    // The largest of all categories.
    uint16_t trendCount;
    // Always 1.
    uint8_t mark;
    // Always 0 for Hong Kong, which has at most 255 indexes.
    uint8_t indexCountHigh;
    InfoCategory categories[kCategoryCount];

    int IndexCount() const { return indexCountLow + 256 * indexCountHigh; }
    void SetIndexCount(int count) {
        indexCountLow = static_cast<uint8_t>(count);
        indexCountHigh = static_cast<uint8_t>(count >> 8);
    }
};

struct PeriodHistory {
    struct Slot {
        uint8_t category;
        // The last day on which the periods applied, YYYYMMDD.
        int32_t date;
        TradingPeriods periods;
    };

    uint8_t count;
    Slot slots[16];
};
#pragma pack(pop)
static_assert(sizeof(InfoCategory) == 64);
static_assert(sizeof(InfoFile) == 1040);
static_assert(sizeof(PeriodHistory) == 353);

}  // namespace common
