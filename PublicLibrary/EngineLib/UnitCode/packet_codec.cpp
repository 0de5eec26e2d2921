#include "PublicLibrary/EngineLib/UnitCode/packet_codec.h"

#include <algorithm>
#include <array>

#include "common/checksum.h"
#include "common/lzw.h"

namespace engine {

namespace {

using common::Bytes;
using common::MutableBytes;
using FrameBuffer = std::array<uint8_t, common::kFrameBufferSize>;

constexpr size_t kLeastCompressedPayload = 100;
constexpr uint16_t kErrorResultBit = 0x8000;
constexpr int kTries = 3;

#pragma pack(push, 1)
struct ShortReplyHead {
    uint8_t type1;
    uint8_t type2;
    uint16_t code;
    uint16_t result;
};
#pragma pack(pop)
static_assert(sizeof(ShortReplyHead) == 6);

struct StoredBody {
    uint16_t length;
    uint16_t crc;
    bool compressed;

    uint16_t LengthWord() const { return compressed ? length | common::kFrameCompressed : length; }
};

template <class Codec>
StoredBody StoreBody(Bytes body, bool compress, MutableBytes room) {
    Codec codec;
    const Result streamLength = compress ? codec.Compress(body, room) : 0;
    const bool compressed = streamLength > 0;
    if (!compressed) std::ranges::copy(body, room.begin());
    const auto length = static_cast<uint16_t>(compressed ? streamLength : body.size());
    return {length, common::Crc16(room.first(length)), compressed};
}

template <class Head>
Result StoreHead(const Head& head, const StoredBody& body, MutableBytes frame) {
    std::ranges::copy(common::RecordBytes(head), frame.begin());
    return static_cast<Result>(sizeof(head) + body.length);
}

bool ShouldCompress(const PacketFields& fields, Bytes payload) {
    return fields.compress && payload.size() >= kLeastCompressedPayload;
}

uint16_t CombinedResult(const PacketFields& fields) {
    return fields.result & kErrorResultBit ? fields.result : fields.major * 100 + fields.minor;
}

Result EncodeShort(const PacketFields& fields, Bytes payload, MutableBytes frame) {
    const ShortReplyHead reply{fields.type1, fields.type2, fields.code, CombinedResult(fields)};
    FrameBuffer plain;
    const auto payloadStart = std::ranges::copy(common::RecordBytes(reply), plain.begin()).out;
    const auto end = std::ranges::copy(payload, payloadStart).out;
    const StoredBody body = StoreBody<common::MLZW8K>({plain.begin(), end}, ShouldCompress(fields, payload),
                                                      frame.subspan(sizeof(common::ShortFrame)));
    return StoreHead(common::ShortFrame{.lengthWord = body.LengthWord(), .crc = body.crc}, body, frame);
}

Result EncodePacked(const PacketFields& fields, Bytes payload, MutableBytes frame) {
    const StoredBody body = StoreBody<common::MLZW8KCrc>(payload, ShouldCompress(fields, payload),
                                                         frame.subspan(sizeof(common::PackedFrame)));
    common::PackedFrame head{.lengthWord = body.LengthWord(),
                             .crc = body.crc,
                             .mainRequest = fields.type1,
                             .subRequest = fields.type2,
                             .sequence = fields.code,
                             .result = CombinedResult(fields)};
    if (fields.converted) head.lengthWord |= common::kFrameConverted;
    return StoreHead(head, body, frame);
}

Result EncodeLong(const PacketFields& fields, Bytes payload, MutableBytes frame) {
    const StoredBody body = StoreBody<common::MLZW>(payload, ShouldCompress(fields, payload),
                                                    frame.subspan(sizeof(common::LongFrame)));
    const common::LongFrame head{
        .mainRequest = fields.type1,
        .subRequest = fields.type2,
        .major = fields.major,
        .minor = fields.minor,
        .length = body.length,
        .packing = body.compressed ? common::kLongFrameCompressed : common::kLongFramePlain,
        .result = fields.result,
        .crc = body.crc,
        .sequence = fields.code};
    return StoreHead(head, body, frame);
}

// The frame as it travels: its size, 0 when the peer has closed, or a failure.
Result ReceiveStored(SocketHandle socket, uint8_t flag, FrameBuffer& buffer) {
    const MutableBytes head = MutableBytes(buffer).first(common::FrameHeadSize(flag));
    if (head.empty()) return kBadPacket;
    if (const Result received = MSocket::RecvAll(socket, head, kTries); received <= 0) return received;
    if (head[0] != flag) return kBadPacket;

    const Result size = common::StoredFrameSize(head);
    if (Failed(size)) return size;
    const MutableBytes body = MutableBytes(buffer).first(size).subspan(head.size());
    if (body.empty()) return size;
    const Result received = MSocket::RecvAll(socket, body, kTries);
    return received <= 0 ? received : size;
}

}  // namespace

Result EncodePacket(const PacketFields& fields, Bytes payload, MutableBytes frame) {
    const bool isShort = fields.flag == common::kShortFrameFlag;
    const size_t headSize = common::FrameHeadSize(fields.flag);
    const size_t bodySize = payload.size() + (isShort ? sizeof(ShortReplyHead) : 0);
    if (headSize == 0 || bodySize > common::kMaxFrameBody) return kBadPacket;
    if (frame.size() < headSize + bodySize) return kBadArgument;

    if (isShort) return EncodeShort(fields, payload, frame);
    if (fields.flag == common::kPackedFrameFlag) return EncodePacked(fields, payload, frame);
    return EncodeLong(fields, payload, frame);
}

Result SendPacket(SocketHandle socket, uint8_t type1, uint8_t type2, uint16_t code, Bytes payload,
                  uint8_t flag) {
    FrameBuffer frame;
    const Result size = EncodePacket({flag, type1, type2, code}, payload, frame);
    return Failed(size) ? size : MSocket::SendAll(socket, Bytes(frame).first(size), kTries);
}

Result ReceivePacket(SocketHandle socket, MutableBytes destination, uint8_t flag) {
    FrameBuffer stored;
    const Result storedSize = ReceiveStored(socket, flag, stored);
    if (storedSize <= 0) return storedSize;

    FrameBuffer expansion;
    Bytes frame;
    const Result size = DecodePacket(Bytes(stored).first(storedSize), frame, expansion);
    if (Failed(size)) return size;
    // Whole by its length and yet too short for the decoder: a short frame without its body's head.
    if (size == 0) return kBadPacket;
    if (frame.size() > destination.size()) return kBadArgument;
    std::ranges::copy(frame, destination.begin());
    return size;
}

}  // namespace engine
