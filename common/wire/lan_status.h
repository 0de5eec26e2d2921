// The records of the LAN broadcast that are about no security: what happens to whole markets, and how the
// sending transcoder is doing. Offsets in the assertions are those of the record.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/datatree/markets.h"
#include "common/wire/lan_record.h"

namespace common {

// LanControl::control. Terminals begin anew: at the first for new files of Shanghai or Shenzhen, at the other
// one for those of Hong Kong. Neither is sent while they wait for "mdxinfo.dat".
constexpr uint8_t kLanFullInit = 0x10;
constexpr uint8_t kLanOtherInit = 0x11;

// LanControl::notice: there are new announcements, or a security has another name.
constexpr uint8_t kLanShanghaiNews = 0x21;
constexpr uint8_t kLanShenzhenNews = 0x22;
constexpr uint8_t kLanTransferNews = 0x23;
constexpr uint8_t kLanHongKongNews = 0x24;
constexpr uint8_t kLanNewName = 0x30;

// Of a category that the market does not have, and of all while it is not in session.
constexpr uint16_t kLanNoTrendPosition = 0xFFFF;

// LanStatus::code.
constexpr uint16_t kLanSingleSender = 4097;
constexpr uint16_t kLanSpareSender = 4098;

enum class MarketFlag : uint8_t { kStandby = 0, kOpening = 1, kInSession = 2, kClosing = 4 };

#pragma pack(push, 1)
// Of a security of Hong Kong, from its feed and to the terminals.
struct LanNewName {
    // The type that the security's quotes have, and its position within the category.
    uint8_t kind;
    uint16_t position;
    char code[6];
    char name[8];
};

// The body of kLanControl. With neither control nor notice it tells a new trend minute.
struct LanControl {
    // The trading date, YYYYMMDD.
    uint32_t date;
    // Of the day: the new trend minute, else that of the trading clock + 1.
    uint16_t minute;
    // With a new trend minute: its position in the trend of each category.
    uint16_t shanghaiTrend[kCategoryCount];
    uint8_t control;
    uint8_t notice;
    LanNewName newName;
    uint16_t shenzhenTrend[kCategoryCount];
    uint8_t reserved[31];
};

// The body of kLanStatus. Dates are YYYYMMDD.
struct LanStatus {
    // The trading clock, which stands still between initialisations; the time is HHMM.
    uint32_t date;
    uint16_t time;
    // 2 or 3 from a sender that tells its session here and not in marketFlags. Ours is 0.
    uint16_t session;
    // Together they name the sender.
    uint32_t customerNumber;
    uint32_t runStamp;
    uint16_t code;
    // Of the trading clock.
    uint16_t second;
    uint8_t sourceLevels[kMarketCount];
    uint8_t reserved1[5];
    // As last read from the exchange's file.
    uint32_t fileDates[kMarketCount];
    uint32_t fileTimes[kMarketCount];
    uint8_t reserved2[24];
    // The day that the market was initialised for, and its minute of that day. Hong Kong's is 0 until
    // terminals have been told to begin anew for it.
    uint32_t marketDates[kMarketCount];
    uint16_t marketMinutes[kMarketCount];
    uint16_t marketCount;
    MarketFlag marketFlags[8];
    uint8_t reserved3[16];
};
#pragma pack(pop)

constexpr size_t kLanBodyOffset = offsetof(LanBroadcastRecord, body);
static_assert(sizeof(LanControl) == sizeof(LanBroadcastRecord::body));
static_assert(kLanBodyOffset + offsetof(LanControl, shanghaiTrend) == 13);
static_assert(kLanBodyOffset + offsetof(LanControl, control) == 45);
static_assert(kLanBodyOffset + offsetof(LanControl, newName) == 47);
static_assert(kLanBodyOffset + offsetof(LanControl, shenzhenTrend) == 64);
static_assert(sizeof(LanStatus) == sizeof(LanBroadcastRecord::body));
static_assert(kLanBodyOffset + offsetof(LanStatus, customerNumber) == 15);
static_assert(kLanBodyOffset + offsetof(LanStatus, fileDates) == 35);
static_assert(kLanBodyOffset + offsetof(LanStatus, marketDates) == 83);
static_assert(kLanBodyOffset + offsetof(LanStatus, marketFlags) == 103);

}  // namespace common
