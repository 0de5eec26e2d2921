// What the transcoder's upstream clients and their servers say to each other. Every message is a short frame
// (frames.h); a client sends its requests on one port and registers for the pushes on another. Numbers are
// little-endian.
//
// A security is told by its place in the name-code table. Prices count in 1/unit yuan, by the unit of the
// security's type.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/bytes.h"

namespace common {

// The family of all messages but the heartbeat, whose family and function are 0.
constexpr uint8_t kUpstreamFamily = 10;

enum class UpstreamFunction : uint8_t {
    kLogin = 0,
    kMarketInfo = 1,
    kCodesL2 = 2,
    kIndexesL2 = 5,
    kSnapshotsL2 = 6,
    kRegister = 7,
    // From here on what a server sends by itself, and replies of clients' other requests.
    kSnapshotPushL2 = 8,
    kTickPush = 9,
    kIndexPushL2 = 10,
    kTradeRankingPush = 11,
    kCancelRankingPush = 12,
    kCancelSumPush = 13,
    kOrderQueuePush = 14,
    kMarketTimePush = 15,
    kSinglePricePush = 16,
    kPrefixes = 20,
    kPrefixPush = 21,
    kStocksL1 = 32,
    kStocksL2 = 33,
    kShanghaiCodesL1 = 40,
    kIndexesL1 = 41,
    kSnapshotsL1 = 42,
    kIndexPushL1 = 43,
    kSnapshotPushL1 = 44,
    kShenzhenCodesL1 = 45,
    kStatusPush = 46,
    kClosePricePush = 60,
};

// The numbers of markets in requests, and in what a server tells.
constexpr uint8_t kUpstreamShanghaiL1 = 0;
constexpr uint8_t kUpstreamShenzhenL1 = 1;
constexpr uint8_t kUpstreamShanghaiL2 = 3;

// Requests have numbers below the first one, pushes from there to before the end.
constexpr uint16_t kFirstUpstreamPush = 40000;
constexpr uint16_t kUpstreamPushEnd = 50000;

// In a reply's head, for frame k of so many. Negative ones are errors, without anything behind the head.
constexpr int16_t kFramesInStatus = 100;
// There is no page from this start on: the client has all.
constexpr int16_t kNoSuchPage = -1;

constexpr size_t kRegistrationBlock = 260;

#pragma pack(push, 1)
struct UpstreamRequestHead {
    uint8_t family;
    UpstreamFunction function;
    uint16_t sequence;
};

struct UpstreamReplyHead {
    uint16_t sequence;
    uint8_t family;
    UpstreamFunction function;
    int16_t status;
};

struct UpstreamLogin {
    // Both end with a zero byte.
    char user[32];
    char password[28];
};

// The client gives the block back when it registers.
struct UpstreamLoginReply {
    uint16_t blockSize;
    uint8_t block[kRegistrationBlock];
};

struct UpstreamRegistration {
    uint16_t blockSize;
    uint8_t block[kRegistrationBlock];
    uint8_t market;
};

// Asks for a table that comes in pages. The reply has the start of the next page before its records.
struct UpstreamPage {
    uint8_t market;
    uint16_t start;
};

// Behind four bytes that nobody reads come the markets, each with its types behind it.
constexpr size_t kBeforeUpstreamMarkets = 4;
struct UpstreamMarket {
    uint8_t market;
    // 0 while the server has no data.
    uint8_t state;
    uint16_t codeCount;
    uint8_t typeCount;
    uint8_t reserved1;
    uint32_t date;
    uint8_t reserved2[8];
};
struct UpstreamType {
    uint8_t reserved[9];
    // 100, 1000 or 10000.
    uint16_t priceUnit;
};

// Behind two bytes that nobody reads.
constexpr size_t kBeforeUpstreamCodes = 2;
struct UpstreamCode {
    // 0 is an index.
    uint8_t type;
    char code[6];
    char name[8];
    union {
        // Of Level 2.
        int32_t prevClose;
        // Of Level 1.
        char status[4];
    };
};

// A page of Shanghai's Level-2 quotes. Its prices are in thousandths.
struct UpstreamStockL2 {
    uint16_t security;
    int32_t open;
    int32_t high;
    int32_t low;
    int32_t last;
    float amount;
    double volume;
    int32_t tradeCount;
    struct Level {
        int32_t price;
        double volume;
    } bids[10], asks[10];
    int32_t averageBid;
    double totalBid;
    int32_t averageAsk;
    double totalAsk;
    int32_t valuation;
};

struct UpstreamPrefix {
    uint16_t security;
    char prefix;
    uint8_t reserved[7];
};

struct UpstreamStatus {
    uint16_t security;
    char status[4];
};
#pragma pack(pop)
static_assert(sizeof(UpstreamRequestHead) == 4 && sizeof(UpstreamReplyHead) == 6);
static_assert(sizeof(UpstreamLogin) == 60 && sizeof(UpstreamRegistration) == 263);
static_assert(sizeof(UpstreamPage) == 3 && sizeof(UpstreamMarket) == 18 && sizeof(UpstreamType) == 11);
static_assert(sizeof(UpstreamCode) == 19 && sizeof(UpstreamStockL2) == 302);
static_assert(offsetof(UpstreamStockL2, averageBid) == 274);
static_assert(sizeof(UpstreamPrefix) == 10 && sizeof(UpstreamStatus) == 6);

}  // namespace common
