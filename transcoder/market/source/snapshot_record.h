// Everything that a market knows of one security during the day. Copied whole between the market, the holders
// of the Level-2 sources and the pushes to the terminals. Prices are in 1/priceUnit yuan and compared as
// unsigned numbers, volumes in shares, amounts in yuan: of an index both in hundreds.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/datatree/now_record.h"
#include "common/datatree/tick_file.h"
#include "transcoder/market/source/quote_record.h"

namespace transcoder {

constexpr int kTickCacheSize = 60;
constexpr int kMinutePriceCount = 30;

using common::kFlagUnitValue;

// How the last trade stands to the best prices.
enum PriceState : uint8_t {
    kStateUnchanged = 0,
    kStateOnlyBids = 1,
    kStateOnlyAsks = 2,
    kStateUpTick = 5,
    kStateDownTick = 6,
    kStateNone = 9,
};

#pragma pack(push, 1)
struct IndexFigures {
    common::IndexMembers members;
    // Amount of the latest change.
    double lastAmount;
};

struct L2SnapshotRecord {
    uint32_t sourceFlag;
    // The category that the security had before it was moved to the delisting or the risk-warning board.
    uint8_t baseCategory;
    uint8_t marketIndex;
    uint8_t category;
    uint8_t flags;
    uint16_t position;
    char code[7];
    // Eight bytes and a zero.
    char name[9];
    int32_t priceUnit;
    uint16_t unitSize;
    uint32_t prevClose;
    uint32_t open;
    uint32_t high;
    uint32_t low;
    // 0 before the first trade.
    uint32_t last;
    // Of the day; never falls.
    double volume;
    // Of the latest trade.
    double curVolume;
    double amount;
    // Traded at the ask and at the bid. Of an index: volumes of its members' five best levels.
    double buyVolume;
    double sellVolume;
    // 1 when an announcement of the day names the security.
    int16_t newsFlag;
    int32_t peRatio;
    // Levels in lots.
    union {
        PriceLevel bids[kLevelCount];
        IndexFigures index;
    };
    PriceLevel asks[kLevelCount];
    // Of a warrant the low half is its premium in hundredths of a percent, 0x8000 for none.
    int32_t refValue;
    uint8_t markByte;
    uint32_t tradeCount;
    uint32_t limitUp;
    uint32_t limitDown;
    uint32_t avgBidPrice;
    uint32_t avgAskPrice;
    double totalBidVolume;
    double totalAskVolume;
    char status[4];
    uint8_t reserved1;
    // The latest stored update was a trade.
    uint8_t newTrade;
    uint8_t reserved2;
    uint8_t priceState;
    // The security's place in the tick file: ticks in its current block, that block, and the next one while
    // it is reserved (else -1).
    uint16_t blockTicks;
    int32_t blockOffset;
    int32_t nextBlockOffset;
    // Orders Shanghai's indexes until they have their positions; 0 ever after.
    int32_t sortKey;
    // Newest first.
    uint32_t minutePrices[kMinutePriceCount];
    uint8_t alertState;
    // Packed.
    uint32_t avgVolume5;
    float totalShares;
    float floatShares;
    // Ticks not yet in the file, oldest first, and when the last ones went there (HHMMSS).
    uint32_t cachedTicks;
    uint32_t lastFlushTime;
    common::TickRecord tickCache[kTickCacheSize];
    uint8_t haltFlag;
    uint32_t listingDate;

    std::string_view Code() const { return common::FieldText({code, sizeof(code)}); }
    std::string_view Name() const { return common::FieldText({name, sizeof(name)}); }
};
#pragma pack(pop)
static_assert(sizeof(IndexFigures) == 36);
static_assert(offsetof(L2SnapshotRecord, priceUnit) == 26 && offsetof(L2SnapshotRecord, volume) == 52);
static_assert(offsetof(L2SnapshotRecord, bids) == 98 && offsetof(L2SnapshotRecord, refValue) == 338);
static_assert(offsetof(L2SnapshotRecord, status) == 379 && offsetof(L2SnapshotRecord, newTrade) == 384);
static_assert(offsetof(L2SnapshotRecord, minutePrices) == 401);
static_assert(offsetof(L2SnapshotRecord, tickCache) == 542);
static_assert(sizeof(L2SnapshotRecord) == 1747);

// Two updates that agree in so many first bytes changed nothing that files and terminals show.
constexpr size_t kShownBytes = offsetof(L2SnapshotRecord, newTrade);

}  // namespace transcoder
