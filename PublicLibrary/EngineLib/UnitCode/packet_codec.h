// Packets of the relay protocol (common/wire/frames.h): a payload and a few values become a frame and back.
// Nothing is kept between calls and nothing allocated; a call that compresses or expands takes 140 KB of
// stack. SendPacket and ReceivePacket, which move single frames over a blocking socket, are for callers
// outside.
//
// The body of a short frame has a head of its own. A request's is the two types and the code, so that its
// payload lies from byte 9; a reply's, which is what is encoded here, adds the result: payload from byte 11.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "common/wire/frames.h"

namespace engine {

struct PacketFields {
    // The frame's first byte.
    uint8_t flag = common::kPackedFrameFlag;
    uint8_t type1 = 0;
    uint8_t type2 = 0;
    uint16_t code = 0;
    // Only a long frame has room for all three. The others carry the result when its bit 15 is set, else
    // major x 100 + minor.
    uint8_t major = 1;
    uint8_t minor = 0;
    uint16_t result = 0;
    // Only a packed frame tells.
    bool converted = false;
    // A payload of 100 bytes or more is compressed when that makes it smaller.
    bool compress = true;
};

// The size of the frame, which must not overlap the payload. Nothing is written for an unknown flag or a
// plain body above 8000 bytes (kBadPacket), nor when the frame would not fit uncompressed (kBadArgument).
Result EncodePacket(const PacketFields& fields, common::Bytes payload, common::MutableBytes frame);

constexpr auto DecodePacket = common::DecodeFrame;

// The size of the frame sent, or a failure.
Result SendPacket(SocketHandle socket, uint8_t type1, uint8_t type2, uint16_t code, common::Bytes payload,
                  uint8_t flag);

// Reads one frame of this form and no byte more, and gives it as DecodePacket does: its size, 0 when the peer
// has closed, or a failure. kBadArgument when it has no room in the destination; common::kFrameBufferSize is
// always enough.
Result ReceivePacket(SocketHandle socket, common::MutableBytes destination, uint8_t flag);

}  // namespace engine
