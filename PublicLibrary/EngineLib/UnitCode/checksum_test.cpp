/*
 * Compares each checksum with a known value.
 */
#include "PublicLibrary/EngineLib/UnitCode/checksum.h"

#include <gtest/gtest.h>

#include "common/text.h"

namespace engine {
namespace {

using common::BytesOf;

TEST(Checksums, GiveTheCheckValuesOfTheirStandards) {
    // A result passed on as the next start value must equal one pass over "123456789".
    EXPECT_EQ(MCRC16::Calc(BytesOf("6789"), MCRC16::Calc(BytesOf("12345"), 0)), 0x31C3);
    EXPECT_EQ(~MCRC32::Calc(BytesOf("6789"), MCRC32::Calc(BytesOf("12345"), 0xFFFFFFFF)), 0xCBF43926);
    // The single byte counts as the word 0x0001, whose complement this is.
    EXPECT_EQ(MConCheckCode::Calc(BytesOf("\x01")), 0xFFFE);

    uint8_t digest[16];
    EXPECT_EQ(MMD5::Calc(BytesOf("abc"), digest), common::kSuccess);
    EXPECT_EQ(common::ToHex(digest), "900150983CD24FB0D6963F7D28E17F72");
}

}  // namespace
}  // namespace engine
