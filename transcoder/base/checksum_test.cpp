/*
 * Compares the registered calculators with known values and with common::Md5, including a refused
 * length.
 */
#include "transcoder/base/checksum.h"

#include <gtest/gtest.h>

#include <array>

namespace transcoder {
namespace {

TEST(Checksum, RegisteredCalculators) {
    EXPECT_EQ(MCRC16::Calc("123456789", 9), 0x31C3);
    // The odd byte counts as the low half of a word: the complement of 0x0001 is 0xFFFE.
    EXPECT_EQ(MConCheckCode::Calc("\x01", 1), 0xFFFEu);

    std::array<uint8_t, 16> digest;
    EXPECT_EQ(MMD5::Calc("", 0, digest.data()), common::kSuccess);
    EXPECT_EQ(digest, common::Md5({}));
    EXPECT_EQ(MMD5::Calc("", -1, digest.data()), kMd5NoMemory);
}

}  // namespace
}  // namespace transcoder
