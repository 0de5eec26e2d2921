#include "transcoder/base/compression.h"

#include <gtest/gtest.h>

#include <array>
#include <memory>
#include <vector>

#include "transcoder/base/checksum.h"

namespace transcoder {
namespace {

TEST(Compression, Blocks) {
    std::vector<uint8_t> data(2 + 4 * 100, 7);
    std::array<uint8_t, 500> stream;
    std::vector<uint8_t> expanded(data.size());
    ASSERT_EQ(MBlockDataCompress::Compress(data.data(), 2, 4, 100, stream.data(), stream.size()), 13);
    EXPECT_EQ(MBlockDataCompress::Decompress(stream.data(), 13, expanded.data(), 402), 402);
    EXPECT_EQ(expanded, data);
    EXPECT_EQ(MBlockDataCompress::Decompress(stream.data(), 13, expanded.data(), 401), kBlockBadArgument);
}

// Peers count a long block's length in 16 bits when they check it.
TEST(Compression, ChecksumOfLongBlocks) {
    const std::vector<uint8_t> data(65536 + 3, 'x');
    std::vector<uint8_t> stream(data.size());
    ASSERT_GT(std::make_unique<MLZW32KCrc>()->Compress(data, stream), 0);
    const uint16_t expected = MCRC16::Calc("xxx", 3);
    EXPECT_EQ(stream[0] | stream[1] << 8, expected);
}

}  // namespace
}  // namespace transcoder
