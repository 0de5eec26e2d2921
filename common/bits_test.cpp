#include "common/bits.h"

#include <gtest/gtest.h>

#include <array>

namespace common {
namespace {

using Bits128 = std::array<uint8_t, 16>;
constexpr size_t kBits = 128;

TEST(Bits, MostSignificantFirst) {
    Bits128 buffer{};
    EXPECT_EQ(PutBits(buffer.data(), buffer.size(), 0, 0xFFFFFFFF, 9), kSuccess);
    EXPECT_EQ(PutBits(buffer.data(), buffer.size(), 14, 0b10110, 5), kSuccess);
    EXPECT_EQ(buffer, (Bits128{0xFF, 0x82, 0xC0}));

    // From the middle of the buffer and from its last bytes.
    buffer = {0, 0, 0, 0x05, 0xA5, 0xA5, 0xA5, 0xA5, 0xA0, 0, 0, 0x05, 0xA5, 0xA5, 0xA5, 0xA5};
    uint32_t value;
    EXPECT_EQ(GetBits(buffer.data(), kBits, 29, &value, 32), kSuccess);
    EXPECT_EQ(value, 0xB4B4B4B4);
    EXPECT_EQ(GetBits(buffer.data(), kBits, 95, &value, 32), kSuccess);
    EXPECT_EQ(value, 0xD2D2D2D2);
}

TEST(Bits, LowHalfOfWideValuesFirst) {
    Bits128 buffer{};
    EXPECT_EQ(PutBits64(buffer.data(), buffer.size(), 4, 0x12'89ABCDEF, 40), kSuccess);
    EXPECT_EQ(buffer, (Bits128{0x08, 0x9A, 0xBC, 0xDE, 0xF1, 0x20}));
    uint64_t value;
    EXPECT_EQ(GetBits64(buffer.data(), kBits, 4, &value, 40), kSuccess);
    EXPECT_EQ(value, 0x12'89ABCDEFu);
}

TEST(Bits, Bytes) {
    Bits128 buffer{};
    const uint8_t bytes[] = {0xAB, 0xCD};
    uint8_t read[2];
    EXPECT_EQ(PutBytes(buffer.data(), buffer.size(), 4, bytes, 2), kSuccess);
    EXPECT_EQ(buffer, (Bits128{0x0A, 0xBC, 0xD0}));
    EXPECT_EQ(GetBytes(buffer.data(), kBits, 4, read, 2), kSuccess);
    EXPECT_EQ(read[0], 0xAB);
    EXPECT_EQ(read[1], 0xCD);
}

TEST(Bits, Refusals) {
    Bits128 buffer{};
    uint32_t value;
    uint64_t wide;
    uint8_t bytes[2]{};
    const struct {
        Result result;
        Result expected;
    } cases[] = {
        // The last four bytes are not for writing, not even for the end of a value.
        {PutBits(buffer.data(), 16, 88, 1, 8), kSuccess},
        {PutBits(buffer.data(), 16, 89, 1, 8), kBitsFull},
        {PutBits(buffer.data(), 4, 0, 1, 1), kBitsFull},
        {PutBits64(buffer.data(), 16, 60, 1, 40), kBitsFull},
        {PutBytes(buffer.data(), 16, 84, bytes, 2), kBitsFull},
        {GetBits(buffer.data(), kBits, 120, &value, 8), kSuccess},
        {GetBits(buffer.data(), kBits, 121, &value, 8), kBitsEnd},
        {GetBits64(buffer.data(), kBits, 90, &wide, 40), kBitsEnd},
        {GetBytes(buffer.data(), kBits, 116, bytes, 2), kBitsEnd},
        {PutBits(nullptr, 16, 0, 1, 8), kBitsBadArgument},
        {PutBits(buffer.data(), 16, 0, 1, 0), kBitsBadArgument},
        {PutBits(buffer.data(), 16, 0, 1, 33), kBitsBadArgument},
        {PutBits64(buffer.data(), 16, 0, 1, 65), kBitsBadArgument},
        {GetBits(buffer.data(), kBits, 0, nullptr, 8), kBitsBadArgument},
        {GetBits(buffer.data(), kBits, 0, &value, 0), kBitsBadArgument},
        {GetBits(buffer.data(), kBits, 0, &value, 33), kBitsBadArgument},
    };
    for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(cases[i].result, cases[i].expected) << i;
}

}  // namespace
}  // namespace common
