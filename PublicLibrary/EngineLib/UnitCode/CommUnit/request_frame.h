// Takes the requests out of the bytes that a peer has sent.
#pragma once

#include <array>

#include "PublicLibrary/EngineLib/UnitCode/packet_codec.h"

namespace engine {

// The second type of what a server engine answers itself. The first one is 0.
constexpr uint8_t kKeepAliveRequest = 0;
constexpr uint8_t kTimeRequest = 1;
constexpr uint8_t kStatusRequest = 3;
// Short frames have none of them, long ones only the keep-alive.
bool IsForEngine(uint8_t flag, uint8_t type1, uint8_t type2);

class RequestReader {
public:
    // Reads the request at the start of the input: the bytes that it takes there, 0 while it is not whole, or
    // a failure, after which nothing behind it can be read either.
    Result Read(common::Bytes input);

    // Of the request read last. The bytes lie in the input or, expanded, here, until the next one.
    uint8_t flag = 0;
    uint8_t type1 = 0;
    uint8_t type2 = 0;
    uint16_t code = 0;
    common::Bytes payload;
    // The whole frame, as if the peer had not compressed it. Only of a packed one.
    common::Bytes packedFrame;

private:
    Result ReadShort(common::Bytes frame);
    Result ReadPacked(common::Bytes frame);
    Result ReadLong(common::Bytes frame);
    template <class Codec>
    Result Expand(common::Bytes& body);

    std::array<uint8_t, common::kFrameBufferSize> expansion_;
};

}  // namespace engine
