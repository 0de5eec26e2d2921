// What terminals and the data service say to each other. Every message is a short frame (frames.h), whose
// body begins with one of the heads here. The terminal sends no CRC and the service asks for none; whatever
// the service sends has one, and is never compressed.
//
// Prices are integers in the unit of their market's quotes. Texts end with a zero byte. Times are seconds
// since 08:00:00.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "common/wire/level2_items.h"

namespace common {

// The family that terminals ask; the other one answers in the records of the pushes, also for all securities
// of a market at once.
constexpr uint8_t kTerminalFamily = 11;
constexpr uint8_t kPushFamily = 12;

enum class ServiceFunction : uint8_t {
    kLogin = 0,
    kQuote = 1,
    kOrderQueue = 2,
    kDayTrades = 3,
    kTicks = 4,
    kCancels = 5,
    // The terminal's family asks for the trend by this number, the other one for orders.
    kTrend = 6,
    kOrders = 6,
    kOrderRanking = 11,
    kCancelRanking = 12,
    kCancelSums = 13,
    // Only pushed.
    kTradePush = 24,
    kOrderPush = 26,
};

// Market bytes, and the rights that a login gives.
constexpr uint8_t kServiceShanghai = 0;
constexpr uint8_t kServiceShenzhen = 1;
constexpr int32_t RightsFor(uint8_t market) { return 1 << market; }

// In a head, part k of a reply in so many parts. Negative ones are errors, without anything behind the head.
constexpr int32_t kStatusOfParts = 10000;
constexpr int32_t PartStatus(int32_t parts, int32_t part) { return parts * kStatusOfParts + part; }
constexpr int32_t kSingleReply = PartStatus(1, 0);

constexpr int32_t kServiceNoMarket = -1;
constexpr int32_t kServiceNoSecurity = -2;
constexpr int32_t kServiceNothingThere = -3;
constexpr int32_t kServiceNoRight = -4;
// The user was logged in already; that connection is closed, and so is this one.
constexpr int32_t kServiceLoggedInTwice = -99;

// In a request's start and count.
constexpr int32_t kNotGiven = -1;

#pragma pack(push, 1)
struct ServiceRequestHead {
    uint8_t family;
    ServiceFunction function;
    uint16_t id;
};

struct ServiceReplyHead {
    // The request's; pushes have numbers of their own.
    uint16_t id;
    uint8_t family;
    ServiceFunction function;
    int32_t status;
};

struct ServiceLogin {
    char user[32];
    char password[16];
    uint8_t reserved[12];
};

struct ServiceLoginReply {
    int32_t rights;
    uint8_t reserved[56];
};

struct ServiceSecurity {
    uint8_t market;
    char code[7];
};

// Asks for a part of a list, and stands in front of each part of the reply. There it tells what was found.
struct DetailRequestBody {
    ServiceSecurity security;
    int32_t start;
    int32_t count;
};

// Both minutes are included.
struct TrendRequest {
    ServiceSecurity security;
    uint16_t first;
    uint16_t last;
};

struct RankingRequest {
    uint8_t market;
    uint8_t row;
    uint8_t reserved[2];
};

struct ServiceLevel {
    int32_t bidPrice;
    // Packed, like all volumes of a quote.
    uint32_t bidVolume;
    int32_t askPrice;
    uint32_t askVolume;
};

struct Level2QuoteBlock {
    int32_t high;
    int32_t low;
    int32_t last;
    uint32_t volume;
    float amount;
    std::array<ServiceLevel, 10> levels;
    int32_t averageBid;
    uint32_t totalBid;
    int32_t averageAsk;
    uint32_t totalAsk;
    int32_t tradeCount;
    uint32_t outerVolume;
    int32_t valuation;
};

struct Level2QuoteRecord {
    // The market is 0 in replies.
    ServiceSecurity security;
    uint16_t reserved;
    Level2QuoteBlock quote;
};

constexpr size_t kQueueVolumes = 50;

// The terminal's own reply has no more volumes than the side has orders.
struct OrderQueueSide {
    int32_t price;
    uint32_t orders;
    uint32_t volumes[kQueueVolumes];
};

struct Level2QueueRecord {
    // The market is 0 in replies.
    ServiceSecurity security;
    OrderQueueSide bid;
    OrderQueueSide ask;
};

// Volumes of rankings are packed.
struct OrderRankingItem {
    char code[7];
    uint32_t first;
    uint32_t second;
    float third;
};

struct CancelRankingItem {
    char code[7];
    uint16_t seconds;
    int32_t price;
    uint32_t volume;
};

struct CumulativeCancelItem {
    char code[7];
    uint16_t reserved;
    uint32_t volume;
};

template <class Item>
struct RankingBlock {
    uint16_t seconds;
    std::array<Item, 10> items;
};

template <class Item>
struct RankingBlocks {
    RankingBlock<Item> sell;
    RankingBlock<Item> buy;
};

struct TradePush {
    uint8_t market;
    // The code's six digits.
    int32_t code;
    SeqTickItem tick;
};

struct OrderPush {
    uint8_t market;
    int32_t code;
    Level2OrderRecord order;
};
#pragma pack(pop)
static_assert(sizeof(ServiceRequestHead) == 4 && sizeof(ServiceReplyHead) == 8);
static_assert(sizeof(ServiceLogin) == 60 && sizeof(ServiceLoginReply) == 60);
static_assert(sizeof(DetailRequestBody) == 16 && sizeof(TrendRequest) == 12 && sizeof(RankingRequest) == 4);
static_assert(sizeof(Level2QuoteBlock) == 208 && offsetof(Level2QuoteBlock, averageBid) == 180);
static_assert(sizeof(Level2QuoteRecord) == 218 && sizeof(Level2QueueRecord) == 424);
static_assert(sizeof(RankingBlocks<OrderRankingItem>) == 384);
static_assert(sizeof(RankingBlocks<CancelRankingItem>) == 344);
static_assert(sizeof(RankingBlocks<CumulativeCancelItem>) == 264);
static_assert(sizeof(TradePush) == 19 && sizeof(OrderPush) == 20);

}  // namespace common
