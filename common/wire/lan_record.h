// The 128-byte records of the LAN broadcast, as those who fill them see them. The broadcast itself owns the
// head and the sum.
#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>

#include "common/bytes.h"
#include "common/datatree/alert_file.h"

namespace common {

// Types of records; those from 0x10 to 0x3F are quotes, by the first byte of their NowRecord.
constexpr uint8_t kLanControl = 241;
constexpr uint8_t kLanStatus = 242;
constexpr uint8_t kLanMessage = 243;
constexpr uint8_t kLanNews = 244;
constexpr uint8_t kLanBrokerQueue = 245;
constexpr uint8_t kLanShortAlert = 246;
constexpr uint8_t kLanHkStatic = 247;
constexpr uint8_t kLanCodeNotice = 248;
constexpr uint8_t kLanFuturesFigures = 249;
constexpr uint8_t kLanHkTicks = 251;
constexpr uint8_t kLanWeightedAverage = 252;
constexpr uint8_t kLanConnectProduct = 254;

#pragma pack(push, 1)
struct LanBroadcastRecord {
    uint32_t sequence;
    // Minute x 60 + second; of a quote its trend position.
    uint16_t time;
    uint8_t type;
    uint8_t body[120];
    uint8_t sum;

    template <class Body>
    void SetBody(const Body& from) {
        static_assert(std::is_trivially_copyable_v<Body> && sizeof(Body) <= sizeof(body));
        std::memcpy(body, &from, sizeof(Body));
    }
    template <class Body>
    Body GetBody() const {
        static_assert(sizeof(Body) <= sizeof(body));
        return ByteReader(body).Read<Body>();
    }
};

struct LanQuote {
    // Within its category.
    uint16_t position;
    char code[6];
    // Bytes 15 to 122 of the NowRecord.
    uint8_t figures[108];
    // Third bytes of the NowRecord's ratios, where they are so wide.
    uint8_t refValueHigh;
    uint8_t peRatioHigh;
    uint8_t reserved[2];
};

struct LanCodeNotice {
    uint8_t market;
    char code[6];
    char status[4];
};

// The rest of the body is 0xFF.
struct LanShortAlert {
    // Among the stocks.
    uint16_t position;
    uint8_t market;
    ShortAlert alert;
};
static_assert(sizeof(LanShortAlert) == 33);

// Shenzhen repo rates.
struct LanWeightedAverage {
    uint8_t market;
    char code[6];
    uint32_t rate;
    int64_t rateChange;
    uint32_t prevRate;
    int64_t lastChange;
};

// A connect product of Shanghai whose two values of the day changed.
struct LanConnectProduct {
    uint8_t market;
    char code[6];
    int32_t values[2];
};
// The next two are read by terminals; this transcoder sends none.
struct LanMessage {
    uint8_t reserved[38];
    char text[82];
};
static_assert(sizeof(LanMessage) == sizeof(LanBroadcastRecord::body));

struct LanFuturesFigures {
    // Among all securities of the market.
    uint16_t position;
    char code[6];
    int32_t limitUp;
    int32_t limitDown;
    int32_t extraFigures[2];
};

#pragma pack(pop)
static_assert(sizeof(LanBroadcastRecord) == 128);
static_assert(sizeof(LanQuote) == 120);

}  // namespace common
