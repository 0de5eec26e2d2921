#include "common/block_compress.h"

#include <gtest/gtest.h>

#include <vector>

namespace common {
namespace {

using Buffer = std::vector<uint8_t>;

// A header 01 02 and 100 records of four bytes 07.
const BlockLayout kLayout{2, 4, 100};
const Buffer kStream{2, 0, 4, 0, 100, 0, 1, 2, 7, 0, 0xFF, 0, 0x8E};

Buffer Data() {
    Buffer data(kLayout.Size(), 7);
    data[0] = 1;
    data[1] = 2;
    return data;
}

TEST(BlockCompress, ColumnsBecomeDifferencesAndRuns) {
    Buffer out(kLayout.Size());
    ASSERT_EQ(CompressBlock(Data(), kLayout, out), kStream.size());
    EXPECT_EQ(Buffer(out.begin(), out.begin() + kStream.size()), kStream);

    EXPECT_EQ(ExpandBlock(kStream, out), out.size());
    EXPECT_EQ(out, Data());
}

TEST(BlockCompress, GivesChangingRecordsBack) {
    const BlockLayout layout{3, 16, 50};
    Buffer data(layout.Size());
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<uint8_t>(i % 16 < 4 ? i * i : i % 16);
    Buffer stream(data.size());
    const Result length = CompressBlock(data, layout, stream);
    ASSERT_GT(length, 0);
    stream.resize(static_cast<size_t>(length));
    Buffer expanded(data.size());
    EXPECT_EQ(ExpandBlock(stream, expanded), data.size());
    EXPECT_EQ(expanded, data);
}

TEST(BlockCompress, RefusesWhatDoesNotFitOrShrink) {
    Buffer out(kLayout.Size() - 1);
    EXPECT_EQ(CompressBlock(Data(), kLayout, out), kBlockBadArgument);
    EXPECT_EQ(ExpandBlock(kStream, out), kBlockBadArgument);

    // The stream's head and the header alone would outgrow the output.
    EXPECT_EQ(CompressBlock(Buffer(11), {10, 1, 1}, MutableBytes(out).first(11)), kBlockNotSmaller);
    Buffer noise(100);
    for (size_t i = 0; i < noise.size(); ++i) noise[i] = static_cast<uint8_t>(i * i);
    EXPECT_EQ(CompressBlock(noise, {0, 10, 10}, out), kBlockNotSmaller);
}

TEST(BlockCompress, RefusesDamagedStreams) {
    Buffer out(kLayout.Size());
    for (size_t length = 0; length < kStream.size(); ++length) {
        EXPECT_EQ(ExpandBlock(Buffer(kStream.begin(), kStream.begin() + length), out), kBlockBadArgument)
            << length;
    }
    Buffer longer = kStream;
    longer.push_back(1);
    EXPECT_EQ(ExpandBlock(longer, out), kBlockBadArgument);
    Buffer longerRun = kStream;
    ++longerRun.back();
    EXPECT_EQ(ExpandBlock(longerRun, out), kBlockBadArgument);
}

}  // namespace
}  // namespace common
