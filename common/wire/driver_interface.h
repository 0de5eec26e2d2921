// What a feed driver and its host agree on: the functions that a driver exports, the block that the host
// gives it at the start, and the records of their answers. Each call's argument blocks are zero but for the
// fields that it names. The driver copies the host's block; whoever passes a buffer owns it and gets it back
// with the call's return.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/datatree/trading_periods.h"

namespace common {

// The class of all requests and pushes of market data.
constexpr uint8_t kMarketDataClass = 2;

// Kinds of tables that the host fetches, and of frames that the driver pushes. Their records stand in
// driver_records.h and driver_level2.h.
enum DriverDataKind : uint8_t {
    kNameCodeData = 2,
    kBondInterestData = 3,
    kWarrantData = 4,
    kFundNavData = 5,
    kIndexData = 6,
    kStockL1Data = 7,
    kExtCodeData = 8,
    kStatusPush = 9,
    kBondValuationData = 10,
    kCdrData = 11,
    kRepoWeightData = 12,
    // What Shanghai's drivers have under the number above.
    kHltData = 12,
    kStockL2Data = 13,
    // Of Shanghai's Level-1 and Level-2 driver.
    kCircuitBreakerL1Data = 14,
    kCircuitBreakerL2Data = 15,
    kHltClosingData = 20,
    kTradingPeriodData = 22,
    kShanghaiL2Push = 42,
    kQuotePush = 50,
    kShenzhenL2Push = 59,
    kRepoPush = 60,
    kHolidayData = 254,
};

// How a driver names its market in its pushes and answers.
constexpr uint8_t kShanghaiL1Market = 0;
constexpr uint8_t kShenzhenL1Market = 1;
constexpr uint8_t kShanghaiL2Market = 3;
constexpr uint8_t kShenzhenL2Market = 16;

enum DriverLogLevel : uint8_t { kDriverInfo = 1, kDriverWarning = 2, kDriverError = 3 };

// The host's functions. The driver calls them on its own threads, any of them at any time until EndDriverWork
// has returned.

// Hands over a push. Compressed data is a PackedFrame, whose body is the push.
using ReceiveCallback = void (*)(uint8_t frameClass, uint8_t dataKind, const void* data, uint16_t length,
                                 uint8_t market, uint16_t marketWord, uint8_t isCompressed);
// The rest is for printf: a text that can hold a '%' goes behind "%s".
using LogCallback = void (*)(uint8_t level, uint16_t marketWord, uint8_t flag, const char* source,
                             const char* format, ...);
// An answer of the driver's console, with the command's number.
using ConsoleCallback = void (*)(int32_t command, const char* text);
// The driver's tables begin anew: the host has to log in again.
using ResetCallback = int32_t (*)(uint8_t market, uint16_t marketWord);
// Checks the frame at the start of the input and gives its size, with a plain 11-byte head before the body; 0
// while it is not whole, or a negative failure. The frame is in the input or in the output buffer.
using UnpackCallback = int32_t (*)(const void* input, uint16_t length, const void** frame, void* output,
                                   uint16_t room);

#pragma pack(push, 1)
struct DriverHostBlock {
    uint16_t hostKind;
    uint32_t platformVersion;
    // Goes with every push and log line.
    uint16_t marketWord;
    uint16_t reserved1;
    uint32_t bufferSize;
    uint16_t maxFrameSize;
    // Each may be null.
    ReceiveCallback receive;
    LogCallback log;
    // For the pieces of a long answer, and for the last one.
    ConsoleCallback consolePart;
    ConsoleCallback consoleAnswer;
    ResetCallback reset;
    void* reserved2;
    UnpackCallback unpack;
    uint32_t tag;
    uint8_t reserved3[52];
};

struct DriverMarketInfo {
    uint8_t market;
    // 0 while the driver has no market to serve.
    uint8_t state;
    // YYYYMMDD and HHMMSS.
    uint32_t date;
    uint32_t time;
    uint16_t codeCount;
    uint8_t typeCount;
    // Minutes after midnight.
    TradingPeriod periods[TradingPeriods::kMaximum];
    uint8_t periodCount;
    // Hours.
    int8_t timeZone;
    uint16_t delay;
    // Changes with the names and the types.
    uint8_t checkCode[16];
    // Only source drivers clear it: hosts of the others may have no room for it.
    uint8_t reserved[83];
};

// A category of the market's securities. Its place in the market's list is the number of the category in the
// name codes.
struct DriverMarketType {
    // Not terminated when it fills the field.
    char name[8];
    // Prices are in 10 to the power of minus this.
    uint8_t decimals;
    uint16_t lot;
    uint16_t codeCount;
};

struct DriverTypeRoom {
    uint16_t types;
    uint8_t reserved[126];
};

struct DriverMarketInfoRequest {
    DriverMarketInfo* info;
    DriverMarketType* types;
    uint8_t reserved[112];
};

struct DriverFrameStart {
    uint8_t market;
    // Of the first record wanted.
    uint16_t position;
};

struct DriverFrameRequest {
    uint8_t frameClass;
    uint8_t dataKind;
    const DriverFrameStart* start;
    uint16_t startSize;
    // Both are for GetOneDataFrame: one of the frames that were counted from the start on, and the room for
    // it.
    uint16_t frameIndex;
    uint16_t outputSize;
    uint8_t reserved[112];
};

// For the count the driver tells whether these frames hold all the rest of the table. For a frame the host
// gives its buffer.
struct DriverFrameResult {
    union {
        uint8_t hasAll;
        uint8_t* output;
    };
    uint8_t reserved[120];
};

// The head of a frame, before its records.
struct DriverFrame {
    // Of the record behind the last one.
    uint16_t nextPosition;
};

struct DriverStatusInfo {
    uint32_t version;
    uint8_t market;
    // 0 while the market is not served.
    uint8_t marketState;
    uint32_t reserved1;
    uint32_t marketDate;
    uint32_t marketTime;
    uint16_t codeCount;
    // Of a relay driver.
    uint16_t linkRate;
    // Of the market's main index.
    uint32_t indexValue;
    int64_t indexAmount;
    int64_t indexVolume;
    uint32_t secondsSinceIndex;
    uint32_t secondsSinceStart;
    int8_t serverState;
    char server[113];
};

// The time fields are HHMMSS, the dates YYYYMMDD.
struct DriverNewStatusInfo {
    static constexpr uint32_t kTag = 0x00F81115;

    uint32_t tag;
    uint32_t version;
    uint8_t market;
    uint8_t marketState;
    uint32_t millisSinceMarketTime;
    uint32_t marketTime;
    uint32_t marketDate;
    uint16_t codeCount;
    uint16_t linkRate;
    uint32_t indexValue;
    int64_t indexAmount;
    int64_t indexVolume;
    uint32_t millisSinceIndex;
    uint32_t startTime;
    uint32_t startDate;
    uint32_t resetTime;
    uint8_t isWorking;
    uint16_t secondsDown;
    uint16_t secondsDownNow;
    uint8_t isConnected;
    uint16_t reserved1;
    uint32_t secondsConnected;
    uint8_t reserved2[18];
};

class DriverConsole;

struct DriverBaseInfo {
    uint8_t market;
    uint16_t kind;
    char name[40];
    char description[128];
    DriverConsole* console;
    uint8_t reserved[77];
};

// A client of a host that passes the driver's pushes on.
struct DriverClientInfo {
    uint8_t reserved[52];
    uint32_t platformVersion;
};
#pragma pack(pop)
static_assert(sizeof(DriverHostBlock) == 128 && offsetof(DriverHostBlock, receive) == 16);
static_assert(offsetof(DriverHostBlock, reset) == 48 && offsetof(DriverHostBlock, unpack) == 64);
static_assert(sizeof(DriverMarketInfo) == 132 && offsetof(DriverMarketInfo, checkCode) == 33);
static_assert(sizeof(DriverMarketType) == 13 && sizeof(DriverTypeRoom) == 128);
static_assert(sizeof(DriverMarketInfoRequest) == 128 && sizeof(DriverFrameResult) == 128);
static_assert(sizeof(DriverFrameRequest) == 128 && sizeof(DriverFrameStart) == 3);
static_assert(sizeof(DriverStatusInfo) == 164 && offsetof(DriverStatusInfo, serverState) == 50);
static_assert(sizeof(DriverNewStatusInfo) == 92 && offsetof(DriverNewStatusInfo, secondsConnected) == 70);
static_assert(sizeof(DriverBaseInfo) == 256 && offsetof(DriverBaseInfo, console) == 171);

// Lives as long as the library. Whoever has a driver's base information can call it.
class DriverConsole {
public:
    virtual ~DriverConsole() = default;
    // The words of a command line. The answers come through the host's console callbacks, with its number.
    virtual int32_t Execute(int32_t /*command*/, const char* const* /*words*/, int32_t /*count*/) {
        return -1;
    }
};

// The exported functions, by their names. Negative results are failures.
struct DriverFunctions {
    // The version x 100 above 16 bits of the build.
    uint32_t (*GetDllVersion)();
    void (*GetDriverBaseInfo)(DriverBaseInfo* info);
    // The second block is not read.
    int32_t (*BeginDriverWork)(const DriverHostBlock* host, const void* reserved);
    int32_t (*EndDriverWork)();
    // The number of types, or a failure also when there is too little room for them.
    int32_t (*GetMarketInfo)(const DriverTypeRoom* room, const DriverMarketInfoRequest* request);
    // How many frames the records from the start on make, of those that fit into the host's buffer.
    int32_t (*GetDataFrameCount)(const DriverFrameRequest* request, DriverFrameResult* result);
    // The bytes of the frame, its head included; 0 without one.
    int32_t (*GetOneDataFrame)(const DriverFrameRequest* request, DriverFrameResult* result);
    uint8_t (*IsDriverWorking)();
    void (*GetDriverStatusInfo)(DriverStatusInfo* status);
    void (*SuspendDrvWork)();
    void (*ActivateDrvWork)();
    uint8_t (*GetActivateDrvWorkState)();
};

// Binds the functions that every driver has: the call gets the name of each and its pointer. False, and the
// rest stay unbound, at the first that it refuses.
template <class Bind>
bool BindSharedFunctions(DriverFunctions& all, Bind bind) {
    return bind("GetDllVersion", all.GetDllVersion) && bind("GetDriverBaseInfo", all.GetDriverBaseInfo) &&
           bind("BeginDriverWork", all.BeginDriverWork) && bind("EndDriverWork", all.EndDriverWork) &&
           bind("GetMarketInfo", all.GetMarketInfo) && bind("GetDataFrameCount", all.GetDataFrameCount) &&
           bind("GetOneDataFrame", all.GetOneDataFrame) && bind("IsDriverWorking", all.IsDriverWorking) &&
           bind("GetDriverStatusInfo", all.GetDriverStatusInfo);
}

// Two more, which not every host wants. The size of the record that was filled, 0 without the room for it;
// and whether a push may go to a client.
using GetNewDriverStatusInfoFunction = int32_t (*)(DriverNewStatusInfo* status, uint32_t size);
using SendFilterFunction = uint8_t (*)(const DriverClientInfo* client, uint8_t mainRequest,
                                       uint8_t subRequest, const void* data, uint32_t length);
constexpr const char* kGetNewDriverStatusInfoName = "GetNewDriverStatusInfo";
constexpr const char* kSendFilterName = "rbl_SndDataSpecialFilter";

}  // namespace common
