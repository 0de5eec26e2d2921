#include "common/wire/lan_scrambler.h"

#include <bit>
#include <charconv>
#include <string>

#include "common/text.h"

namespace common {

namespace {

constexpr int kRotationBits = 3;
constexpr int kMonday = 1;

MutableBytes ScrambledBytes(LanBroadcastRecord& record) { return {record.body, sizeof(ScrambleKey)}; }

bool IsDayOfTheKey(const CalendarTime& day) {
    return day.month % 2 == 1 && day.day % 2 == 1 &&
           WeekDay(DayNumber(day.year, day.month, day.day)) == kMonday;
}

ScrambleKey MixDateIntoScrambleKey(ScrambleKey key, int date) {
    const std::string digits = Format("%08d", date);
    for (size_t i = 0; i < key.size(); ++i)
        key[i] = std::rotl(static_cast<uint8_t>(key[i] + digits[i]), date % 8);
    return key;
}

}  // namespace

uint8_t BroadcastChecksum(const LanBroadcastRecord& record) {
    // Over all 128 bytes, which the compiler adds sixteen at a time.
    uint8_t sum = 0;
    for (const uint8_t byte : RecordBytes(record)) sum += byte;
    return static_cast<uint8_t>(sum - record.sum);
}

void RotateBitsRight(MutableBytes bytes, int bits) {
    if (bytes.empty()) return;
    uint8_t before = bytes.back();
    for (uint8_t& byte : bytes) {
        const uint8_t old = byte;
        byte = static_cast<uint8_t>(before << (8 - bits) | old >> bits);
        before = old;
    }
}

void RotateBitsLeft(MutableBytes bytes, int bits) {
    if (bytes.empty()) return;
    const uint8_t first = bytes.front();
    for (size_t i = 0; i < bytes.size(); ++i) {
        const uint8_t behind = i + 1 < bytes.size() ? bytes[i + 1] : first;
        bytes[i] = static_cast<uint8_t>(bytes[i] << bits | behind >> (8 - bits));
    }
}

std::optional<ScrambleKey> ParseScrambleKey(std::string_view setting) {
    ScrambleKey key{};
    if (setting.empty()) return key;
    if (setting.size() != 2 * key.size()) return std::nullopt;
    for (size_t i = 0; i < key.size(); ++i) {
        const char* digits = &setting[2 * i];
        if (std::from_chars(digits, digits + 2, key[i], 16).ptr != digits + 2) return std::nullopt;
    }
    return key;
}

LanScrambler::LanScrambler(const ScrambleKey& configuredKey, const CalendarTime& day)
    : midnightSeconds_(SecondsOf({day.year, day.month, day.day})) {
    if (IsDayOfTheKey(day)) dayKey_ = MixDateIntoScrambleKey(configuredKey, day.Date8());
}

bool LanScrambler::Covers(int64_t seconds) const {
    return seconds >= midnightSeconds_ && seconds < midnightSeconds_ + kDaySeconds;
}

void LanScrambler::ScrambleRecord(LanBroadcastRecord& record) const {
    record.sum = BroadcastChecksum(record);
    Apply(record, RotateBitsRight);
}

bool LanScrambler::DescrambleRecord(LanBroadcastRecord& record) const {
    Apply(record, RotateBitsLeft);
    return record.sum == BroadcastChecksum(record);
}

void LanScrambler::Apply(LanBroadcastRecord& record, void (*rotate)(MutableBytes, int)) const {
    const MutableBytes scrambled = ScrambledBytes(record);
    if (!dayKey_) return rotate(scrambled, kRotationBits);
    for (size_t i = 0; i < scrambled.size(); ++i) scrambled[i] ^= (*dayKey_)[i];
}

void ScrambleHkFeedRecord(LanBroadcastRecord& record) {
    record.sum = BroadcastChecksum(record);
    RotateBitsLeft(ScrambledBytes(record), kRotationBits);
}

bool DescrambleHkFeedRecord(LanBroadcastRecord& record) {
    RotateBitsRight(ScrambledBytes(record), kRotationBits);
    return record.sum == BroadcastChecksum(record);
}

}  // namespace common
