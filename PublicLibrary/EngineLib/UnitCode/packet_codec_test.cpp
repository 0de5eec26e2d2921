#include "PublicLibrary/EngineLib/UnitCode/packet_codec.h"

#include <gtest/gtest.h>

#include <random>
#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/test_connection.h"
#include "common/lzw.h"
#include "common/text.h"

namespace engine {
namespace {

using common::Bytes;
using common::BytesOf;
using common::TextOf;
using common::ToHex;
using Buffer = std::vector<uint8_t>;
using namespace std::string_literals;

Buffer Noise(size_t size) {
    std::mt19937 random(1);
    Buffer data(size);
    for (uint8_t& byte : data) byte = static_cast<uint8_t>(random());
    return data;
}

// Every frame made here has passed the decoder.
Buffer Encode(const PacketFields& fields, Bytes payload) {
    Buffer frame(common::kFrameBufferSize, 0xEE);
    frame.resize(std::max(EncodePacket(fields, payload, frame), 0));
    Buffer expansion(common::kFrameBufferSize);
    Bytes decoded;
    EXPECT_GT(DecodePacket(frame, decoded, expansion), 0);
    EXPECT_EQ(common::StoredFrameSize(frame), frame.size());
    return frame;
}

template <class Codec>
std::string Expanded(const Buffer& frame, size_t from) {
    Buffer plain(common::kFrameBufferSize);
    plain.resize(std::max(Codec().Decompress(Bytes(frame).subspan(from), plain), 0));
    return std::string(TextOf(plain));
}

TEST(EncodePacket, Heads) {
    const std::pair<PacketFields, std::string> cases[] = {
        {{'#', 0xA1, 0xA2, 0xC2C1}, "23 0900 C331 A1 A2 C1C2 6400"},
        {{'#', 0xA1, 0xA2, 0xC2C1, 3, 2, 0x7005, true}, "23 0940 C331 A1 A2 C1C2 2E01"},
        {{'#', 0xA1, 0xA2, 0xC2C1, 3, 2, 0x8005}, "23 0900 C331 A1 A2 C1C2 0580"},
        {{'$', 0xA1, 0xA2, 0xC2C1, 3, 2, 0x7005, true}, "24 A1 A2 0300 0200 0900 40 0570 C331 C1C2 00000000"},
        {{0, 0xA1, 0xA2, 0xC2C1, 3, 2, 0x7005, true}, "00 0F00 1727 A1 A2 C1C2 2E01"},
    };
    const Bytes payload = BytesOf("123456789");
    for (auto [fields, head] : cases) {
        std::erase(head, ' ');
        EXPECT_EQ(ToHex(Encode(fields, payload)), head + ToHex(payload));
    }
}

TEST(EncodePacket, EachFormHasItsCodec) {
    const std::string payload(1000, 'x');
    const Buffer packed = Encode({.flag = '#', .converted = true}, BytesOf(payload));
    EXPECT_EQ(packed[2] & 0xE0, 0x60);
    EXPECT_EQ(Expanded<common::MLZW8KCrc>(packed, 11), payload);

    const Buffer longFrame = Encode({'$'}, BytesOf(payload));
    EXPECT_EQ(longFrame[9], 'H');
    EXPECT_EQ(Expanded<common::MLZW>(longFrame, 20), payload);

    const Buffer shortFrame = Encode({0, 1, 2, 3}, BytesOf(payload));
    EXPECT_EQ(shortFrame[2] & 0xE0, 0x20);
    EXPECT_EQ(Expanded<common::MLZW8K>(shortFrame, 5), "\1\2\3\0\x64\0"s + payload);
}

TEST(EncodePacket, CompressesOnlyWhereItIsAllowedAndPays) {
    const struct {
        PacketFields fields;
        Buffer payload;
        bool plain;
    } cases[] = {
        {{'#'}, Buffer(99), true},    {{'#'}, Buffer(100), false},
        {{0}, Buffer(99), true},      {{.flag = '#', .compress = false}, Buffer(1000), true},
        {{'#'}, Noise(1000), true},   {{0}, Noise(1000), true},
        {{'$'}, Buffer(4096), false}, {{'$'}, Buffer(4097), true},
    };
    for (const auto& [fields, payload, plain] : cases) {
        const Buffer frame = Encode(fields, payload);
        EXPECT_EQ(TextOf(frame).ends_with(TextOf(payload)), plain) << fields.flag << payload.size();
    }
}

TEST(EncodePacket, TestsLengthAndCapacityBeforeWriting) {
    const struct {
        uint8_t flag;
        size_t payload, capacity;
        Result expected;
    } cases[] = {
        {'#', 8000, 8011, 8011},
        {'#', 8000, 8010, kBadArgument},
        {'#', 8001, 9000, kBadPacket},
        {'$', 8000, 8020, 8020},
        {'$', 8000, 8019, kBadArgument},
        {'$', 8001, 9000, kBadPacket},
        {0, 7994, 8005, 8005},
        {0, 7994, 8004, kBadArgument},
        {0, 7995, 9000, kBadPacket},
        {'#', 0, 10, kBadArgument},
        {'#', 0, 11, 11},
        {'A', 1, 100, kBadPacket},
    };
    for (const auto& [flag, payload, capacity, expected] : cases) {
        const Buffer untouched(capacity, 0xEE);
        Buffer frame = untouched;
        EXPECT_EQ(EncodePacket({flag}, Noise(payload), frame), expected) << flag << payload;
        EXPECT_EQ(frame == untouched, Failed(expected));
    }
}

TEST(Packets, TravelOneAfterTheOther) {
    TestConnection link;
    Buffer received(common::kFrameBufferSize);
    for (const uint8_t flag : {'\0', '#', '$'}) {
        const Buffer payloads[] = {Noise(7994), {}, Noise(1)};
        for (const Buffer& payload : payloads) ASSERT_GT(SendPacket(link.client, 1, 2, 3, payload, flag), 0);
        for (const Buffer& payload : payloads) {
            const Buffer frame = Encode({flag, 1, 2, 3}, payload);
            ASSERT_EQ(ReceivePacket(link.server, received, flag), frame.size());
            EXPECT_TRUE(TextOf(received).starts_with(TextOf(frame)));
        }
    }

    const std::string payload(1000, 'x');
    for (int i = 0; i < 2; ++i) EXPECT_LT(SendPacket(link.client, 1, 2, 3, BytesOf(payload), '#'), 100);
    ASSERT_EQ(ReceivePacket(link.server, received, '#'), 1011);
    EXPECT_EQ(TextOf(received).substr(11, 1000), payload);
    Buffer tooSmall(1010);
    EXPECT_EQ(ReceivePacket(link.server, tooSmall, '#'), kBadArgument);
    EXPECT_EQ(SendPacket(link.client, 1, 2, 3, Buffer(8001), '#'), kBadPacket);
}

TEST(ReceivePacket, TrustsNothingThatThePeerSends) {
    const struct {
        uint8_t flag;
        std::string sent;
        Result expected;
    } cases[] = {
        {'$', "$ttmmmm\xFF\xFF" + std::string(10000, 'x'), kBadPacket},
        {'#', "#\xFF\x1F" + std::string(10000, 'x'), kBadPacket},
        {0, "\0\xFF\x1F"s + std::string(10000, 'x'), kBadPacket},
        {'#', "#\1\0ccttqqrr-"s, kBadPacket},
        {'#', "\0\6\0\0\0\0\0\0\0\0\0"s, kBadPacket},
        {0, "\0\0\0\0\0"s, kBadPacket},
        {'A', "", kBadPacket},
        // The peer closes within the head and within the body.
        {'#', "#\2", 0},
        {'#', "#\2\0ccttqqrr-"s, 0},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        TestConnection link;
        MSocket::SendAll(link.client, BytesOf(cases[i].sent), 1);
        MSocket::Close(std::exchange(link.client, kNoSocket));
        Buffer received(common::kFrameBufferSize);
        EXPECT_EQ(ReceivePacket(link.server, received, cases[i].flag), cases[i].expected) << i;
    }
}

}  // namespace
}  // namespace engine
