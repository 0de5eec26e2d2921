#include "common/checksum.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace common {
namespace {

TEST(Checksum, Crc16) {
    EXPECT_EQ(Crc16({}), 0);
    EXPECT_EQ(Crc16(BytesOf("123456789")), 0x31C3);

    // The steps of eight bytes and the single bytes behind them give what the definition gives bit by bit.
    std::vector<uint8_t> data(27);
    uint16_t expected = 0x1234;
    for (size_t i = 0; i < data.size(); ++i) {
        data[i] = static_cast<uint8_t>(i * 89 + 200);
        expected ^= static_cast<uint16_t>(data[i] << 8);
        for (int bit = 0; bit < 8; ++bit) {
            expected = static_cast<uint16_t>(expected & 0x8000 ? expected << 1 ^ 0x1021 : expected << 1);
        }
        EXPECT_EQ(Crc16(Bytes(data).first(i + 1), 0x1234), expected) << i;
    }
}

TEST(Checksum, Crc32RunsOnFromPieceToPiece) {
    const uint32_t first = Crc32(BytesOf("1234"), 0xFFFFFFFF);
    EXPECT_EQ(~Crc32(BytesOf("56789"), first), 0xCBF43926);
}

TEST(Checksum, Internet) {
    EXPECT_EQ(InternetChecksum({}), 0xFFFF);
    // An odd last byte is the low half of a word.
    EXPECT_EQ(InternetChecksum(BytesOf("\x01")), 0xFFFE);
    EXPECT_EQ(InternetChecksum(BytesOf("\xFF\xFF\x02\x80\x01\x80")), 0xFFFB);
    // More carries than 32 bits hold.
    EXPECT_EQ(InternetChecksum(std::vector<uint8_t>(200000, 0xFF)), 0);
}

TEST(Checksum, Md5) {
    std::vector<uint8_t> data(5000);
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<uint8_t>(i % 251);
    // Up to 55 bytes the count fits into the last block.
    const struct {
        size_t size;
        const char* digest;
    } cases[] = {
        {0, "d41d8cd98f00b204e9800998ecf8427e"},    {55, "6912ee65fff2d9f9ce2508cddf8bcda0"},
        {56, "51fdd1acda72405dfdfa03fcb85896d7"},   {64, "b2d3f56bc197fd985d5965079b5e7148"},
        {5000, "046b3239eaade30920069f171518d956"},
    };
    for (const auto& [size, digest] : cases) {
        std::string text;
        for (const uint8_t byte : Md5(Bytes(data).first(size))) {
            text += "0123456789abcdef"[byte >> 4];
            text += "0123456789abcdef"[byte & 15];
        }
        EXPECT_EQ(text, digest) << size;
    }
}

}  // namespace
}  // namespace common
