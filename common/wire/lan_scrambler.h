// How the records of the LAN broadcast travel: four to a datagram, each with a check byte, and then with the
// first eight bytes of its body scrambled by the rule of the day. Senders and receivers need the same key and
// the same date. It keeps nobody out: on most days the key plays no part.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "common/bytes.h"
#include "common/calendar.h"
#include "common/wire/lan_record.h"

namespace common {

constexpr uint16_t kDefaultBroadcastPort = 0x4000;
// Receivers pass over a record with this sequence number.
constexpr uint32_t kLanInvalidSequence = 0xFFFFFFFF;

using BroadcastBlock = std::array<LanBroadcastRecord, 4>;
static_assert(sizeof(BroadcastBlock) == 512);

// Of the record as it was before the scrambling.
uint8_t BroadcastChecksum(const LanBroadcastRecord& record);

// The bytes as one string of bits, the highest of the first byte in front, turned by 1 to 7 bits.
void RotateBitsRight(MutableBytes bytes, int bits);
void RotateBitsLeft(MutableBytes bytes, int bits);

using ScrambleKey = std::array<uint8_t, 8>;

// The setting: 16 hexadecimal digits, two for each byte in their order. An empty one is eight zero bytes; any
// other text is no key.
std::optional<ScrambleKey> ParseScrambleKey(std::string_view setting);

// The rule of one day, for both directions. Whoever runs past midnight makes a new one.
class LanScrambler {
public:
    LanScrambler(const ScrambleKey& configuredKey, const CalendarTime& day);

    // Whether this time, in seconds since 1970, is of its day.
    bool Covers(int64_t seconds) const;

    // Sets the check byte, then scrambles.
    void ScrambleRecord(LanBroadcastRecord& record) const;
    // Undoes the scrambling. False when the check byte does not fit what came of it.
    bool DescrambleRecord(LanBroadcastRecord& record) const;

private:
    void Apply(LanBroadcastRecord& record, void (*rotate)(MutableBytes, int)) const;

    int64_t midnightSeconds_;
    // None on the days of the rotation.
    std::optional<ScrambleKey> dayKey_;
};

// For Hong Kong's feed, whose records have the same form and check byte: on every day their bits are turned,
// and the other way than ours.
void ScrambleHkFeedRecord(LanBroadcastRecord& record);
bool DescrambleHkFeedRecord(LanBroadcastRecord& record);

}  // namespace common
