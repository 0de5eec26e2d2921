#include "common/wire/frames.h"

#include <gtest/gtest.h>

#include <string>

#include "common/checksum.h"
#include "common/lzw.h"

namespace common {
namespace {

using namespace std::string_literals;

// The CRC-16 of the body is 31C3h.
const std::string kShort = "\0\x09\0\xC3\x31"s + "123456789";
const std::string kPacked = "#\x09\0\xC3\x31msqqrr"s + "123456789";
const std::string kLong = "$ms\1\0\0\0\x09\0@rr\xC3\x31qq\0\0\0\0"s + "123456789";

std::string With(std::string frame, size_t offset, uint16_t word) {
    return frame.replace(offset, sizeof(word), TextOf(RecordBytes(word)));
}

std::string Packed(const std::string& body, uint16_t flags) {
    const std::string head = With(kPacked.substr(0, 11), 1, static_cast<uint16_t>(body.size() | flags));
    return With(head, 3, Crc16(BytesOf(body))) + body;
}

std::string Compressed(const std::string& plain) {
    std::string stream(plain.size(), '\0');
    stream.resize(MLZW8KCrc().Compress(BytesOf(plain), MutableBytesOf(stream.data(), stream.size())));
    return stream;
}

class Frames : public testing::Test {
protected:
    Result Decode(const std::string& input, size_t room = kFrameBufferSize) {
        return DecodeFrame(BytesOf(input), frame_, MutableBytes(expansion_).first(room));
    }

    Bytes frame_;
    uint8_t expansion_[kFrameBufferSize];
};

TEST_F(Frames, AreTakenInPlaceOnceTheyAreWhole) {
    const std::string wholeFrames[] = {
        kShort,
        kPacked,
        kLong,
        Packed("", 0),
        Packed("a", kFrameConverted),
        // These are left to the receiver, though marked as compressed.
        With(kShort, 1, 9 | kFrameCompressed),
        Packed("a", kFrameCompressed | kFrameReservedBit),
        std::string(kLong).replace(9, 1, "H"),
    };
    for (const std::string& whole : wholeFrames) {
        for (size_t size = 0; size < whole.size(); ++size)
            EXPECT_EQ(Decode(whole.substr(0, size)), 0) << size;
        for (const std::string& input : {whole, whole + kPacked}) {
            ASSERT_EQ(Decode(input), whole.size());
            EXPECT_EQ(frame_.data(), BytesOf(input).data());
            EXPECT_EQ(frame_.size(), whole.size());
        }
    }
}

TEST_F(Frames, BadOnesAreRefused) {
    const std::pair<std::string, Result> cases[] = {
        {"A", kFrameBad},
        {With(kShort, 5, 0), kFrameBad},
        {With(kPacked, 18, 0), kFrameBad},
        {With(kLong, 20, 0), kFrameBad},
        // A length is judged before its body has come.
        {With(kShort, 1, 8000), 0},
        {With(kShort, 1, 8001), kFrameBad},
        {With(kPacked, 1, 8000), 0},
        {With(kPacked, 1, 8001), kFrameBad},
        {With(kLong, 7, 8000), 0},
        {With(kLong, 7, 8001), kFrameBad},
        {With(kLong, 7, 0x2009), kFrameBad},
        {Packed(With(Compressed(std::string(1000, 'x')), 0, 1), kFrameCompressed), kLzwBadChecksum},
        {Packed(Compressed(std::string(8182, 'x')), kFrameCompressed), kLzwNoRoom},
    };
    for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(Decode(cases[i].first), cases[i].second) << i;
    EXPECT_EQ(Decode(kPacked, kPacked.size() - 1), kFrameNoRoom);
}

TEST_F(Frames, AnExpandedOneKeepsItsStoredLength) {
    const std::string plain(8181, 'x');
    const std::string stream = Compressed(plain);
    for (const uint16_t converted : {uint16_t{0}, kFrameConverted}) {
        ASSERT_EQ(Decode(Packed(stream, kFrameCompressed | converted) + kPacked), 8192);
        EXPECT_EQ(TextOf(frame_), Packed(stream, converted).substr(0, 11) + plain);
        EXPECT_EQ(StoredFrameSize(frame_), 11 + stream.size());
    }
}

TEST(CutShortFrame, TakesTheLongestBodyAndAsksForNoCrc) {
    const std::string longest = "\0\xFF\x3F\0\0"s + std::string(8191, 'a');
    ShortFrame head;
    Bytes body;
    for (size_t size : {size_t{0}, size_t{2}, size_t{5}, longest.size() - 1})
        EXPECT_EQ(CutShortFrame(BytesOf(longest).first(size), head, body), 0) << size;
    ASSERT_EQ(CutShortFrame(BytesOf(longest + "next"), head, body), longest.size());
    EXPECT_EQ(body.size(), 8191);
    EXPECT_EQ(head.lengthWord & ~kFrameLengthMask, kFrameCompressed);
    EXPECT_EQ(CutShortFrame(BytesOf(kPacked), head, body), kFrameBad);

    const std::string text = "123456789";
    EXPECT_EQ(RecordText(HeadForBody(BytesOf(text))), kShort.substr(0, sizeof(ShortFrame)));
}

}  // namespace
}  // namespace common
