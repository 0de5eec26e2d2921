// The three frame forms of the relay protocol, told apart by their first byte: a head, then a body whose
// length and CRC-16 the head gives. Both are of the body as it travels, compressed or not.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/bytes.h"
#include "common/result.h"

namespace common {

constexpr uint8_t kShortFrameFlag = 0;
constexpr uint8_t kPackedFrameFlag = '#';
constexpr uint8_t kLongFrameFlag = '$';

constexpr size_t kMaxFrameBody = 8000;
// Holds every frame, also an expanded one.
constexpr size_t kFrameBufferSize = 8192;

// The length word of a short and of a packed frame. The bits above the length are its flags.
constexpr uint16_t kFrameLengthMask = 0x1FFF;
constexpr uint16_t kFrameCompressed = 0x2000;
// The sender's conversion hook has changed the body, before any compression.
constexpr uint16_t kFrameConverted = 0x4000;
constexpr uint16_t kFrameReservedBit = 0x8000;

// The packing of a long frame.
constexpr uint8_t kLongFramePlain = 64;
constexpr uint8_t kLongFrameCompressed = 72;

// The buffer for an expanded frame is smaller than the input.
constexpr Result kFrameNoRoom = Failure(0xA0000002);
// An unknown first byte, a body above kMaxFrameBody or a wrong CRC.
constexpr Result kFrameBad = Failure(0xA0000023);

#pragma pack(push, 1)
// Compressed, its whole body is one MLZW8K stream, the body's own head included.
struct ShortFrame {
    uint8_t flag = kShortFrameFlag;
    uint16_t lengthWord = 0;
    uint16_t crc = 0;
};

// Compressed, its body is an MLZW8KCrc stream.
struct PackedFrame {
    uint8_t flag = kPackedFrameFlag;
    uint16_t lengthWord = 0;
    uint16_t crc = 0;
    uint8_t mainRequest = 0;
    uint8_t subRequest = 0;
    uint16_t sequence = 0;
    // 0 in a request. In a reply the tag of its block, or with bit 15 an error.
    uint16_t result = 0;
};

// Compressed, its body is an MLZW stream.
struct LongFrame {
    uint8_t flag = kLongFrameFlag;
    uint8_t mainRequest = 0;
    uint8_t subRequest = 0;
    uint16_t major = 0;
    uint16_t minor = 0;
    uint16_t length = 0;
    uint8_t packing = kLongFramePlain;
    uint16_t result = 0;
    uint16_t crc = 0;
    uint16_t sequence = 0;
    uint32_t reserved = 0;
};
#pragma pack(pop)
static_assert(sizeof(ShortFrame) == 5 && offsetof(ShortFrame, crc) == 3);
static_assert(sizeof(PackedFrame) == 11 && offsetof(PackedFrame, sequence) == 7);
static_assert(sizeof(LongFrame) == 20 && offsetof(LongFrame, length) == 7 && offsetof(LongFrame, crc) == 12);

// 0 when no frame begins with this byte.
size_t FrameHeadSize(uint8_t flag);

// How many bytes the frame at the start of the input takes on the wire, by its head alone: 0 while the head
// is not whole, or kFrameBad.
Result StoredFrameSize(Bytes input);

// For links that speak short frames alone, with bodies of any length that the head can tell. Gives the size
// of the frame at the start of the input and its body as it travels, of which nothing is checked. 0 while it
// is not whole; kFrameBad for another first byte.
Result CutShortFrame(Bytes input, ShortFrame& head, Bytes& body);
// A body that fits into one, which has its length and CRC then.
ShortFrame HeadForBody(Bytes body);

// Checks the frame at the start of the input and gives its size, 0 while it is not whole, or a failure, which
// may be one of the LZW codec. The frame is then a part of the input. Only a compressed packed frame is
// expanded, into the buffer: its head there has lost kFrameCompressed and keeps the stored length, by which
// the input goes on.
Result DecodeFrame(Bytes input, Bytes& frame, MutableBytes expansion);

}  // namespace common
