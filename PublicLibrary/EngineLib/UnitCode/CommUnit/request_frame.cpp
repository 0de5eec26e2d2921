#include "PublicLibrary/EngineLib/UnitCode/CommUnit/request_frame.h"

#include "common/lzw.h"

namespace engine {

using common::Bytes;

bool IsForEngine(uint8_t flag, uint8_t type1, uint8_t type2) {
    if (flag == common::kShortFrameFlag || type1 != 0) return false;
    if (type2 == kKeepAliveRequest) return true;
    return flag == common::kPackedFrameFlag && (type2 == kTimeRequest || type2 == kStatusRequest);
}

template <class Codec>
Result RequestReader::Expand(Bytes& body) {
    Codec codec;
    const Result length = codec.Decompress(body, expansion_);
    if (!Failed(length)) body = Bytes(expansion_).first(length);
    return length;
}

Result RequestReader::ReadShort(Bytes frame) {
    common::ByteReader reader(frame);
    const auto head = reader.Read<common::ShortFrame>();
    Bytes body = reader.Take(reader.Left());
    if (head.lengthWord & common::kFrameCompressed)
        if (const Result expanded = Expand<common::MLZW8K>(body); Failed(expanded)) return expanded;

    common::ByteReader bodyReader(body);
    type1 = bodyReader.Read<uint8_t>();
    type2 = bodyReader.Read<uint8_t>();
    code = bodyReader.Read<uint16_t>();
    payload = bodyReader.Take(bodyReader.Left());
    return reader.Ok() && bodyReader.Ok() ? kSuccess : kBadPacket;
}

// The decoder has expanded it; its length is still that of the compressed body.
Result RequestReader::ReadPacked(Bytes frame) {
    common::ByteReader reader(frame);
    auto head = reader.Read<common::PackedFrame>();
    type1 = head.mainRequest;
    type2 = head.subRequest;
    code = head.sequence;
    payload = reader.Take(reader.Left());
    packedFrame = frame;
    if (frame.data() == expansion_.data()) {
        head.lengthWord =
            static_cast<uint16_t>((head.lengthWord & ~common::kFrameLengthMask) | payload.size());
        std::memcpy(expansion_.data(), &head, sizeof(head));
    }
    return kSuccess;
}

Result RequestReader::ReadLong(Bytes frame) {
    common::ByteReader reader(frame);
    const auto head = reader.Read<common::LongFrame>();
    type1 = head.mainRequest;
    type2 = head.subRequest;
    code = head.sequence;
    payload = reader.Take(reader.Left());
    return head.packing == common::kLongFrameCompressed ? Expand<common::MLZW>(payload) : kSuccess;
}

Result RequestReader::Read(Bytes input) {
    Bytes frame;
    if (const Result decoded = DecodePacket(input, frame, expansion_); decoded <= 0) return decoded;
    flag = frame[0];
    packedFrame = {};
    const Result read = flag == common::kShortFrameFlag    ? ReadShort(frame)
                        : flag == common::kPackedFrameFlag ? ReadPacked(frame)
                                                           : ReadLong(frame);
    return Failed(read) ? read : common::StoredFrameSize(input);
}

}  // namespace engine
