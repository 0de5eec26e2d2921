// The records in which feed drivers hand over their tables, and the items of their Level-1 pushes. A code has
// six characters and no end. Prices are integers in the unit of the security's category, volumes are in
// shares.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/datatree/reference_files.h"
#include "common/datatree/trading_periods.h"
#include "common/datatree/weighted_average.h"

namespace common {

#pragma pack(push, 1)
struct NameCodeRecord {
    // Its place in the table.
    uint16_t position;
    // The number of the category in the market's list; 0 is the indexes.
    uint8_t type;
    char code[6];
    char name[8];
    // Shenzhen: the characters that tell how it trades.
    char status[4];
};

// Dates are YYYYMMDD.
struct BondInterestRecord {
    char code[6];
    uint32_t firstDate;
    uint32_t maturityDate;
    uint32_t interest;
    uint32_t couponRate;
};

struct WarrantRecord {
    char code[6];
    char exerciseCode[6];
    char underlyingCode[6];
    char kind;
    int64_t tradable;
    int64_t issued;
    char settlement;
    char exercise;
    uint32_t settlementPrice;
    uint32_t exercisePrice;
    uint32_t ratio;
    uint32_t listingDate;
    uint32_t maturityDate;
    uint32_t firstExerciseDate;
    uint32_t lastExerciseDate;
    uint8_t reserved[8];
};

struct FundNavRecord {
    char code[6];
    uint32_t netValue;
};

struct BondValuationRecord {
    char code[6];
    uint32_t value;
};

struct IndexRecord {
    char code[6];
    uint32_t high;
    uint32_t open;
    uint32_t low;
    uint32_t prevClose;
    uint32_t last;
    double amount;
    int64_t volume;
};

struct DriverLevel {
    uint32_t price;
    int64_t volume;
};

struct StockSnapshotL1Record {
    // With the code, the prices, amount and volume.
    IndexRecord day;
    uint32_t tradeCount;
    uint32_t limitUp;
    uint32_t limitDown;
    DriverLevel bids[5];
    DriverLevel asks[5];
    // Of a fund its net value, of a warrant its premium.
    uint32_t refValue;
};

struct ExtCodeRecord {
    char code[6];
    // 1 yuan, 4 Hong Kong dollar. Only the source driver fills this and the numbers at the end.
    int16_t currency;
    // The first and the third column that the driver's settings give such codes.
    uint8_t column1;
    uint8_t column3;
    // '*' for a security that is marked.
    char mark;
    // Whether the second one begins with "t".
    uint8_t hasTColumn;
    // In yuan.
    int32_t parValue;
    int32_t tradingUnit;
    // Of orders to buy.
    int32_t mostPerOrder;
    int32_t orderUnit;
};

struct CdrRecord {
    char code[6];
    char kind;
    char profitFlag;
    char votingFlag;
    uint8_t reserved[50];
};

struct CircuitBreakerRecord {
    char code[6];
    char status;
    uint8_t reserved[9];
};

struct TradingPeriodRecord {
    char typeName[8];
    uint8_t type;
    // From which day on the periods hold; 0 for those of now.
    int32_t changeDate;
    uint16_t periodCount;
    TradingPeriod periods[TradingPeriods::kMaximum];
};

struct HolidayRecord {
    uint8_t isHoliday;
    // YYYYMMDD
    uint32_t date;
};

// Pushed, as item 0 of all quote pushes.
struct MarketStatusRecord {
    uint8_t market;
    uint32_t date;
    uint32_t time;
    uint8_t state;
};

// Pushed by Shenzhen's drivers when a security's status changes.
struct StockStatusRecord {
    char code[6];
    char status[4];
};

// Pushed by Shanghai's drivers.
struct HltValueRecord {
    char code[6];
    int32_t values[2];
};

// Item 0 of a status push.
struct MarkRecord {
    char code[6];
    char mark;
};
#pragma pack(pop)
static_assert(sizeof(NameCodeRecord) == 21 && sizeof(BondInterestRecord) == 22);
static_assert(sizeof(WarrantRecord) == 73 && offsetof(WarrantRecord, settlementPrice) == 37);
static_assert(sizeof(FundNavRecord) == 10 && sizeof(BondValuationRecord) == 10 && sizeof(IndexRecord) == 42);
static_assert(sizeof(StockSnapshotL1Record) == 178 && offsetof(StockSnapshotL1Record, bids) == 54);
static_assert(sizeof(ExtCodeRecord) == 28 && offsetof(ExtCodeRecord, mark) == 10);
static_assert(sizeof(CdrRecord) == 59 && sizeof(CircuitBreakerRecord) == 16);
static_assert(sizeof(TradingPeriodRecord) == 31 && sizeof(HolidayRecord) == 5);
static_assert(sizeof(MarketStatusRecord) == 10 && sizeof(StockStatusRecord) == 10 &&
              sizeof(HltValueRecord) == 14 && sizeof(MarkRecord) == 7);

// Their tail is not used here.
using RepoWeightRecord = WeightedAverage;

// The body of every push is a u32 market time (HHMMSS), then items: a byte of one of these kinds, and the
// record. What a host doesn't know ends the frame.
enum class QuoteItem : uint8_t {
    kMarketStatus = 0,
    kIndex = 1,
    kStock = 2,
    // Shenzhen's.
    kStockStatus = 3,
    // Shanghai's. 22 bytes follow the second one, which no host reads.
    kHltValues = 6,
    kUnused = 7,
    // Of Shenzhen's Level-1 driver, in its repo pushes and after the close in its quote pushes.
    kRepoWeight = 8,
    // Of Shenzhen's Level-2 driver, in its repo pushes.
    kRepoWeightL2 = 9,
};
constexpr size_t kUnusedQuoteItemSize = 22;

// Of a status push. 10 bytes follow each of 1 to 4, which no host reads.
enum class StatusItem : uint8_t { kMark = 0, kLastUnused = 4, kCircuitBreaker = 5 };
constexpr size_t kUnusedStatusItemSize = 10;

}  // namespace common
