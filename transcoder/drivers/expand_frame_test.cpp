#include "transcoder/drivers/expand_frame.h"

#include <gtest/gtest.h>

#include "common/checksum.h"
#include "common/lzw.h"

namespace transcoder {
namespace {

std::string MakePacked(uint16_t flags, const std::string& body) {
    common::PackedFrame head;
    head.lengthWord = static_cast<uint16_t>(body.size() | flags);
    head.crc = common::Crc16(common::BytesOf(body));
    return std::string(common::RecordText(head)) + body;
}

std::string Compress(const std::string& plain) {
    std::string packed(plain.size(), '\0');
    packed.resize(common::MLZW8KCrc().Compress(common::BytesOf(plain),
                                               common::MutableBytesOf(packed.data(), packed.size())));
    return packed;
}

TEST(ExpandFrame, GivesDriversThePlainBodyBehindItsHead) {
    const std::string body(3000, 'a');
    struct Case {
        std::string input;
        uint16_t room;
        int32_t size;
    };
    const Case cases[] = {
        {MakePacked(0, body), 8192, 3011},
        {MakePacked(common::kFrameCompressed, Compress(body)), 8192, 3011},
        {MakePacked(common::kFrameCompressed | common::kFrameConverted, Compress(body)), 8192, -2},
        {MakePacked(0, body).substr(0, 10), 8192, 0},
        {MakePacked(0, body), 3000, common::kFrameNoRoom},
        {"A" + body, 8192, common::kFrameBad},
    };
    std::string room(8192, '\0');
    for (const Case& test : cases) {
        const void* frame = nullptr;
        const int32_t size = ExpandFrameForDriver(test.input.data(), static_cast<uint16_t>(test.input.size()),
                                                  &frame, room.data(), test.room);
        ASSERT_EQ(size, test.size);
        if (size <= 0) continue;
        EXPECT_TRUE(std::string(static_cast<const char*>(frame) + 11, size - 11) == body);
        const auto head = common::ByteReader(common::BytesOf(frame, 11)).Read<common::PackedFrame>();
        EXPECT_EQ(head.lengthWord & ~common::kFrameLengthMask, 0);
        EXPECT_EQ(+head.crc, 0);
    }
}

}  // namespace
}  // namespace transcoder
