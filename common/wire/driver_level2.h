// The items of the Level-2 drivers' pushes, built as those of driver_records.h, and the snapshot, which is
// also a table. Times are HHMMSS.
#pragma once

#include "common/wire/driver_records.h"

namespace common {

#pragma pack(push, 1)
struct StockSnapshotL2Record {
    char code[6];
    uint32_t high;
    uint32_t open;
    uint32_t low;
    uint32_t last;
    double amount;
    int64_t volume;
    uint32_t tradeCount;
    // The average price and the whole volume of all orders of a side.
    DriverLevel allBids;
    DriverLevel allAsks;
    DriverLevel bids[10];
    DriverLevel asks[10];
    // Of a fund its net value, of a warrant its premium.
    uint32_t refValue;
    uint32_t prevClose;
    uint32_t limitUp;
    uint32_t limitDown;
};

// Shenzhen's.
struct TickTradeRecord {
    // Trades that took no place: they cancel an order.
    static constexpr char kCancelled = 'C';

    char code[6];
    char kind;
    uint32_t number;
    uint32_t time;
    uint32_t price;
    int64_t volume;
};

struct TickOrderRecord {
    char code[6];
    // 'B' or 'b' to buy, 'S' or 's' to sell.
    char side;
    uint32_t number;
    uint32_t time;
    uint32_t price;
    int64_t volume;
};

// As many volumes of 64 bits follow as it tells.
struct OrderQueueRecord {
    char code[6];
    // 0 to buy.
    uint8_t side;
    uint32_t price;
    uint16_t orderCount;
    uint16_t volumeCount;
};

// Shanghai's.
struct ShTickTradeRecord {
    char code[6];
    uint32_t number;
    uint32_t time;
    uint32_t price;
    int64_t volume;
};

// Its levels follow.
struct ShOrderQueueRecord {
    char code[6];
    // 0 to buy.
    uint8_t side;
    uint8_t levelCount;
};

// The volumes of its orders follow, of 64 bits each and at most 50.
struct ShQueueLevel {
    static constexpr int kMostVolumes = 50;

    uint32_t price;
    uint16_t orderCount;
};

// The ten first of a ranking. A side that isn't 0 is to buy.
struct OrderRankingRecord {
    struct Entry {
        char code[6];
        int64_t figure1;
        int64_t figure2;
        double figure3;
    };

    uint8_t row;
    uint8_t side;
    Entry entries[10];
};

struct CancelRankingRecord {
    struct Entry {
        char code[6];
        uint32_t orderTime;
        uint32_t price;
        int64_t volume;
    };

    uint8_t row;
    uint8_t side;
    Entry entries[10];
};

struct CancelTotalRecord {
    struct Entry {
        char code[6];
        int64_t volume;
    };

    uint8_t row;
    uint8_t side;
    Entry entries[10];
};

// A security in its opening call.
struct AuctionRecord {
    char code[6];
    uint32_t price;
    int64_t matched;
    int64_t leftToBuy;
    int64_t leftToSell;
};
#pragma pack(pop)
static_assert(sizeof(StockSnapshotL2Record) == 322 && offsetof(StockSnapshotL2Record, asks) == 186);
static_assert(sizeof(TickTradeRecord) == 27 && sizeof(TickOrderRecord) == 27);
static_assert(sizeof(OrderQueueRecord) == 15 && sizeof(ShTickTradeRecord) == 26);
static_assert(sizeof(ShOrderQueueRecord) == 8 && sizeof(ShQueueLevel) == 6);
static_assert(sizeof(OrderRankingRecord) == 302 && sizeof(CancelRankingRecord) == 222);
static_assert(sizeof(CancelTotalRecord) == 142 && sizeof(AuctionRecord) == 34);

enum class ShenzhenL2Item : uint8_t {
    kMarketStatus = 0,
    kIndex = 1,
    kStock = 2,
    kTrade = 3,
    kOrder = 4,
    kOrderQueue = 5,
    kStockStatus = 6,
    // 22 bytes that no host reads.
    kUnused = 7,
};

enum class ShanghaiL2Item : uint8_t {
    kMarketStatus = 0,
    kIndex = 2,
    kTrade = 3,
    kOrderRanking = 4,
    kCancelRanking = 5,
    kCancelTotal = 6,
    kOrderQueue = 7,
    kAuction = 8,
    kHltValues = 9,
    kStock = 25,
};

}  // namespace common
