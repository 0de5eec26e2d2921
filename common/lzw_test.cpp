#include "common/lzw.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>
#include <vector>

namespace common {
namespace {

using Buffer = std::vector<uint8_t>;

constexpr uint32_t kEnd = 256;
constexpr uint32_t kWiden = 257;
constexpr uint32_t kRestart = 258;

Buffer Repeated(std::string_view text, size_t times) {
    Buffer data;
    for (size_t i = 0; i < times; ++i) data.insert(data.end(), text.begin(), text.end());
    return data;
}

Buffer RandomBytes(size_t size, uint32_t values, uint32_t seed = 1) {
    std::mt19937 random(seed);
    Buffer data(size);
    for (uint8_t& byte : data) byte = static_cast<uint8_t>(random() % values);
    return data;
}

// The stream of these codes, each in the width that those before it lead to.
Buffer Pack(const std::vector<uint32_t>& codes) {
    Buffer stream(codes.size() * 4 + 4);
    size_t position = 0;
    uint16_t width = 9;
    for (const uint32_t code : codes) {
        EXPECT_EQ(PutBits(stream.data(), stream.size(), position, code, width), kSuccess);
        position += width;
        if (code == kWiden) ++width;
    }
    stream.resize((position + 7) / 8);
    return stream;
}

template <class Codec>
Result Compress(const Buffer& data, Buffer& stream) {
    stream.assign(data.size() + 2, 0xEE);
    const Result length = std::make_unique<Codec>()->Compress(data, stream);
    if (!Failed(length)) stream.resize(static_cast<size_t>(length));
    return length;
}

template <class Codec>
Result Expand(const Buffer& stream, size_t room, Buffer& data) {
    data.assign(room, 0xEE);
    const Result length = std::make_unique<Codec>()->Decompress(stream, data);
    if (!Failed(length)) data.resize(static_cast<size_t>(length));
    return length;
}

TEST(Lzw, Streams) {
    Buffer stream;
    Compress<MLZW8K>(Repeated("AB", 10), stream);
    EXPECT_EQ(stream, (Buffer{0x20, 0x90, 0xA0, 0x50, 0x48, 0x1C, 0x1A, 0x0B, 0x05, 0x80, 0x00}));
    Compress<MLZW8K>(Repeated("x", 100), stream);
    EXPECT_EQ(stream, Pack({'x', 258, 259, 260, 261, 262, 263, 264, 265, 266, 267, 268, 269, 265, kEnd}));
}

template <class Codec>
void ExpectDataBack() {
    // The last one widens the codes several times.
    for (const Buffer& data :
         {Repeated("AB", 10), Repeated("x", 4096), RandomBytes(4096, 4), RandomBytes(4096, 40)}) {
        Buffer stream;
        Buffer expanded;
        ASSERT_GT(Compress<Codec>(data, stream), 0);
        EXPECT_LT(stream.size(), data.size());
        EXPECT_EQ(Expand<Codec>(stream, data.size(), expanded), data.size());
        EXPECT_EQ(expanded, data);
        EXPECT_EQ(Expand<Codec>(stream, data.size() - 1, expanded), kLzwNoRoom);
    }
}

TEST(Lzw, GivesTheDataBack) {
    ExpectDataBack<MLZW>();
    ExpectDataBack<MLZW8K>();
    ExpectDataBack<MLZW32K>();
    ExpectDataBack<MLZWCrc>();
    ExpectDataBack<MLZW8KCrc>();
    ExpectDataBack<MLZW32KCrc>();
    ExpectDataBack<LzwCrcCodec<MLZW32K, uint16_t>>();
}

// Reads a stream's codes and checks that the dictionary's size alone decides where they widen and where they
// restart.
void CheckControlCodes(const Buffer& stream, const LzwForm& form, int expectedRestarts) {
    int restarts = 0;
    uint16_t width = 9;
    uint32_t nextCode = form.firstCode;
    uint32_t code = 0;
    for (size_t position = 0; code != kEnd;) {
        ASSERT_EQ(GetBits(stream.data(), stream.size() * 8, position, &code, width), kSuccess);
        position += width;
        if (nextCode == form.codeEnd) {
            ASSERT_EQ(code, form.restartCode);
            ++restarts;
            width = 9;
            nextCode = form.firstCode;
        } else if (nextCode == 1u << width) {
            ASSERT_EQ(code, kWiden);
            ++width;
        } else {
            ASSERT_NE(code, kWiden);
            ASSERT_NE(code, form.restartCode);
            ++nextCode;
        }
    }
    EXPECT_EQ(restarts, expectedRestarts);
}

TEST(Lzw, WidensAndRestarts) {
    Buffer stream;
    Buffer expanded;
    Compress<MLZW8K>(RandomBytes(8192, 40), stream);
    CheckControlCodes(stream, kLzw8K, 0);

    const Buffer data = RandomBytes(600000, 4);
    Compress<MLZW32K>(data, stream);
    CheckControlCodes(stream, kLzw32K, 2);
    Expand<MLZW32K>(stream, data.size(), expanded);
    EXPECT_EQ(expanded, data);
}

TEST(Lzw, RefusesToCompress) {
    Buffer stream;
    EXPECT_EQ(Compress<MLZW>(Repeated("x", 4097), stream), kLzwBadArgument);
    EXPECT_EQ(Compress<MLZW8K>(Repeated("x", 8193), stream), kLzwBadArgument);
    EXPECT_EQ(Compress<MLZW8K>(RandomBytes(8192, 256), stream), kBitsFull);
    EXPECT_EQ(Compress<MLZW8K>(Repeated("x", 4), stream), kBitsFull);
    EXPECT_EQ(Compress<MLZW8K>({}, stream), kBitsFull);

    MLZW8KCrc codec;
    uint8_t room[1];
    EXPECT_EQ(codec.Compress(Repeated("x", 100), room), kLzwBadArgument);
}

TEST(Lzw, ExpandsOnlyWhatADictionaryExplains) {
    // As many strings as the smallest codec holds, and one more.
    std::vector<uint32_t> full(2 + kLzw4K.codeEnd - kLzw4K.firstCode, 'A');
    std::vector<uint32_t> tooMany(full.size() + 1, 'A');
    full.back() = tooMany.back() = kEnd;

    const struct {
        std::vector<uint32_t> codes;
        Result expected;
        Result expectedOf32K;
    } cases[] = {
        {{'A', kEnd}, 1, 1},
        {{'A', 'B'}, kBitsEnd, kBitsEnd},
        {{kEnd}, kLzwBadCode, kLzwBadCode},
        {{kWiden, 'A', kEnd}, kLzwBadCode, kLzwBadCode},
        {{300, kEnd}, kLzwBadCode, kLzwBadCode},
        {{'A', 'B', 260, kEnd}, kLzwBadCode, 4},
        {{'A', 'B', 261, kEnd}, kLzwBadCode, kLzwBadCode},
        {{'A', 'B', kRestart, 'C', 259, kEnd}, 7, 5},
        {{'A', 'B', kRestart, kEnd}, 4, 2},
        {{'A', 'B', kRestart, 259, kEnd}, 6, kLzwBadCode},
        {{'A', kWiden, kWiden, kWiden, kWiden, kWiden, kWiden, kWiden, 'B', kEnd}, 2, 2},
        {{'A', kWiden, kWiden, kWiden, kWiden, kWiden, kWiden, kWiden, kWiden, 'B', kEnd},
         kLzwBadCode,
         kLzwBadCode},
        {full, static_cast<Result>(full.size() - 1), static_cast<Result>(full.size() - 1)},
        {tooMany, kLzwBadCode, static_cast<Result>(tooMany.size() - 1)},
    };
    Buffer data;
    for (size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(Expand<MLZW>(Pack(cases[i].codes), 8192, data), cases[i].expected) << i;
        EXPECT_EQ(Expand<MLZW32K>(Pack(cases[i].codes), 8192, data), cases[i].expectedOf32K) << i;
    }
}

TEST(Lzw, ChecksumCoversThePlainData) {
    const Buffer data = RandomBytes(70000, 4);
    Buffer stream;
    Buffer expanded;
    ASSERT_GT(Compress<MLZW32KCrc>(data, stream), 0);
    // This one covers the first 70000 - 65536 bytes only.
    using ShortCrc = LzwCrcCodec<MLZW32K, uint16_t>;
    EXPECT_EQ(Expand<ShortCrc>(stream, data.size(), expanded), kLzwBadChecksum);
    stream[0] ^= 1;
    EXPECT_EQ(Expand<MLZW32KCrc>(stream, data.size(), expanded), kLzwBadChecksum);
    stream.resize(1);
    EXPECT_EQ(Expand<MLZW32KCrc>(stream, data.size(), expanded), kLzwBadArgument);
}

// The sanitizers watch the buffers, which are exactly as large as the codec is told.
template <class Codec>
void ExpandDamagedStreams() {
    std::vector<Buffer> streams(12);
    for (uint32_t values = 1; values <= streams.size(); ++values) {
        ASSERT_GT(Compress<Codec>(RandomBytes(600, values), streams[values - 1]), 0);
    }
    std::mt19937 random(1);
    const auto codec = std::make_unique<Codec>();
    for (int round = 0; round < 3000; ++round) {
        Buffer stream = round % 4 == 0 ? RandomBytes(200, 256, random()) : streams[random() % streams.size()];
        for (uint32_t i = random() % 4; i > 0; --i) stream[random() % stream.size()] ^= 1 << random() % 8;
        if (round % 3 == 0) stream.resize(random() % stream.size());
        Buffer out(random() % 900);
        const Result length = codec->Decompress(stream, out);
        ASSERT_TRUE(Failed(length) || static_cast<size_t>(length) <= out.size());
    }
}

TEST(Lzw, SurvivesDamagedStreams) {
    ExpandDamagedStreams<MLZW>();
    ExpandDamagedStreams<MLZW8KCrc>();
    ExpandDamagedStreams<MLZW32K>();
}

}  // namespace
}  // namespace common
