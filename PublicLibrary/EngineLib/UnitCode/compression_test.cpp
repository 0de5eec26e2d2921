/*
 * Checks how a wide value is split into two words and back, and that the checksum of a compressed
 * block covers input longer than 65535 bytes.
 */
#include "PublicLibrary/EngineLib/UnitCode/compression.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/checksum.h"
#include "common/text.h"

namespace engine {
namespace {

TEST(BitFields, WideValuesComeInTwoWords) {
    uint8_t buffer[10]{};
    EXPECT_EQ(WriteBits64(buffer, sizeof(buffer), 4, 0x89ABCDEF, 0xF12, 40), kSuccess);
    // One untouched digit for the 4 bits skipped, then the low word, then 8 bits of the high one;
    // the F of 0xF12 lies beyond the width of 40.
    EXPECT_EQ(common::ToHex(buffer), "089ABCDEF12000000000");
    EXPECT_EQ(WriteBits64(buffer, sizeof(buffer), 9, 0, 0, 40), kBitsFull);

    uint32_t words[2];
    EXPECT_EQ(ReadBits64(buffer, 80, 4, words, 40), kSuccess);
    EXPECT_EQ(words[0], 0x89ABCDEF);
    EXPECT_EQ(words[1], 0x12u);
    EXPECT_EQ(ReadBits64(buffer, 80, 4, words, 8), kSuccess);
    EXPECT_EQ(words[0], 0x89u);
    EXPECT_EQ(words[1], 0u);
    // 41 + 40 = 81 bits, one more than there are.
    EXPECT_EQ(ReadBits64(buffer, 80, 41, words, 40), kLzwNoData);
    EXPECT_EQ(ReadBits64(buffer, 80, 4, nullptr, 40), kBadArgument);
    for (const uint16_t width : {0, 33}) EXPECT_EQ(ReadBits(buffer, 80, 0, words, width), kBadArgument);
}

// The transcoder's codec of this name counts the length in 16 bits.
TEST(Compression, TheChecksumOfALongBlockCoversAllOfIt) {
    // A length cut to 16 bits would be 3 here.
    const std::vector<uint8_t> data(65536 + 3, 'x');
    std::vector<uint8_t> stream(data.size());
    ASSERT_GT(std::make_unique<MLZW32KCrc>()->Compress(data, stream), 0);
    EXPECT_EQ(common::ByteReader(stream).Read<uint16_t>(), common::Crc16(data));
}

}  // namespace
}  // namespace engine
