// The kind file "rukkind.cfg": the categories that each market divides its securities into.
#pragma once

#include <cstdint>

#include "common/datatree/markets.h"
#include "common/datatree/trading_periods.h"

namespace common {

// "*" stands for any character. A pattern of six "*" matches nothing.
constexpr int kCodePatternCount = 10;
using CodePattern = char[6];

#pragma pack(push, 1)
struct KindRecord {
    uint8_t kindCode;
    // Four GBK characters without a zero behind them.
    char name[8];
    // In the file as HHMM, in memory as minutes of the day.
    TradingPeriods periods;
    CodePattern codePatterns[kCodePatternCount];
    uint8_t reserved1[4];
    // Shares of a lot, in which the volumes of the order book are counted; 0 is read as 100.
    uint16_t tradingUnit;
    uint8_t decimals;
    // Thousandths.
    uint32_t amountRate;
    // Price steps of one yuan.
    uint16_t priceUnit;
    uint8_t reserved2[29];
};

struct KindFile {
    uint8_t reserved1;
    uint8_t categoryCounts[kMarketCount];
    uint8_t reserved2[12];
    KindRecord kinds[kMarketCount][kCategoryCount];
};
#pragma pack(pop)
static_assert(sizeof(KindRecord) == 128);
static_assert(sizeof(KindFile) == 16 + 3 * 2048);

}  // namespace common
