#include "common/wire/lan_scrambler.h"

#include <gtest/gtest.h>

#include <numeric>

#include "common/text.h"

namespace common {
namespace {

constexpr ScrambleKey kKey = {0x01, 0x23, 0x45, 0x67, 0x89, 0xAB, 0xCD, 0xEF};

// Its body begins with 80 00 00 00 00 00 00 01; every other byte is its offset.
LanBroadcastRecord MakeRecord() {
    LanBroadcastRecord record;
    const MutableBytes bytes = MutableRecordBytes(record);
    std::iota(bytes.begin(), bytes.end(), 0);
    record.SetBody(ScrambleKey{0x80, 0, 0, 0, 0, 0, 0, 0x01});
    return record;
}

TEST(LanScrambler, OnlyOddMondaysOfOddMonthsUseTheKey) {
    const char* const rotated = "3000000000000000";
    const struct {
        CalendarTime day;
        const char* onWire;
    } cases[] = {
        {{2024, 1, 1}, "E66AEE73379BBF05"},
        {{2024, 3, 11}, "19A9BBCDDC6F7F11"},
        // A Monday on an even day, one in an even month, and a Wednesday.
        {{2024, 1, 8}, rotated},
        {{2024, 2, 5}, rotated},
        {{2024, 1, 3}, rotated},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.day.Date8());
        const LanScrambler scrambler(kKey, c.day);
        LanBroadcastRecord plain = MakeRecord();
        LanBroadcastRecord record = plain;
        scrambler.ScrambleRecord(record);
        plain.sum = (126 * 127 / 2 - (7 + 14) * 4 + 0x81) % 256;

        const std::string before = ToHex(RecordBytes(plain));
        EXPECT_EQ(ToHex(RecordBytes(record)), std::string(before).replace(2 * 7, 2 * 8, c.onWire));
        EXPECT_TRUE(scrambler.DescrambleRecord(record));
        EXPECT_EQ(ToHex(RecordBytes(record)), before);
    }
}

TEST(LanScrambler, RefusesDamageAnywhereAndAnotherKey) {
    const LanScrambler scrambler(kKey, {2024, 1, 1});
    LanBroadcastRecord sent = MakeRecord();
    scrambler.ScrambleRecord(sent);
    for (size_t offset = 0; offset < sizeof(sent); ++offset) {
        LanBroadcastRecord record = sent;
        MutableRecordBytes(record)[offset] ^= 0x10;
        EXPECT_FALSE(scrambler.DescrambleRecord(record)) << offset;
    }
    EXPECT_FALSE(LanScrambler({}, {2024, 1, 1}).DescrambleRecord(sent));
}

TEST(LanScrambler, HongKongsFeedIsTurnedTheOtherWay) {
    LanBroadcastRecord plain = MakeRecord();
    plain.SetBody(ScrambleKey{0x30});
    plain.sum = BroadcastChecksum(plain);
    LanBroadcastRecord record = plain;
    ScrambleHkFeedRecord(record);
    EXPECT_EQ(ToHex(Bytes(record.body).first(8)), "8000000000000001");
    EXPECT_TRUE(DescrambleHkFeedRecord(record));
    EXPECT_EQ(ToHex(RecordBytes(record)), ToHex(RecordBytes(plain)));
    EXPECT_FALSE(DescrambleHkFeedRecord(record));
}

TEST(LanScrambler, CoversItsDayFromMidnightToMidnight) {
    const LanScrambler scrambler(kKey, {2024, 1, 1, 9, 30, 0});
    EXPECT_FALSE(scrambler.Covers(SecondsOf({2023, 12, 31, 23, 59, 59})));
    EXPECT_TRUE(scrambler.Covers(SecondsOf({2024, 1, 1})));
    EXPECT_TRUE(scrambler.Covers(SecondsOf({2024, 1, 1, 23, 59, 59})));
    EXPECT_FALSE(scrambler.Covers(SecondsOf({2024, 1, 2})));
}

TEST(LanScrambler, BitsTurnAcrossBytesAndAroundTheEnd) {
    uint8_t bytes[] = {0x12, 0x34, 0x56};
    RotateBitsRight(bytes, 4);
    EXPECT_EQ(ToHex(bytes), "612345");
    RotateBitsLeft(bytes, 7);
    EXPECT_EQ(ToHex(bytes), "91A2B0");
}

TEST(LanScrambler, KeyIsSixteenDigitsOrMissing) {
    EXPECT_EQ(ParseScrambleKey("0123456789abCDEF"), kKey);
    EXPECT_EQ(ParseScrambleKey(""), ScrambleKey{});
    for (const char* text : {"0123456789ABCDE", "0123456789ABCDEF0", "0123456789ABCDEG", "-123456789ABCDEF"})
        EXPECT_FALSE(ParseScrambleKey(text)) << text;
}

}  // namespace
}  // namespace common
