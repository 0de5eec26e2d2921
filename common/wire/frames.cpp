#include "common/wire/frames.h"

#include "common/checksum.h"
#include "common/lzw.h"

namespace common {

namespace {

// The head and the four bytes that every body of this form begins with.
constexpr size_t kLeastShortFrame = 9;

struct StoredBody {
    size_t length;
    uint16_t crc;
};

// The input holds a whole head. That of a packed frame begins like that of a short one.
StoredBody ReadHead(Bytes input) {
    ByteReader reader(input);
    if (input[0] == kLongFrameFlag) {
        const auto head = reader.Read<LongFrame>();
        return {head.length, head.crc};
    }
    const auto head = reader.Read<ShortFrame>();
    return {size_t{head.lengthWord} & kFrameLengthMask, head.crc};
}

bool NeedsExpansion(Bytes stored) {
    if (stored[0] != kPackedFrameFlag) return false;
    const auto head = ByteReader(stored).Read<PackedFrame>();
    return (head.lengthWord & (kFrameCompressed | kFrameReservedBit)) == kFrameCompressed;
}

Result Expand(Bytes stored, MutableBytes expansion) {
    auto head = ByteReader(stored).Read<PackedFrame>();
    head.lengthWord &= ~kFrameCompressed;
    std::memcpy(expansion.data(), &head, sizeof(head));

    MLZW8KCrc codec;
    const Result length = codec.Decompress(stored.subspan(sizeof(head)), expansion.subspan(sizeof(head)));
    return Failed(length) ? length : length + static_cast<Result>(sizeof(head));
}

}  // namespace

size_t FrameHeadSize(uint8_t flag) {
    switch (flag) {
        case kShortFrameFlag:
            return sizeof(ShortFrame);
        case kPackedFrameFlag:
            return sizeof(PackedFrame);
        case kLongFrameFlag:
            return sizeof(LongFrame);
        default:
            return 0;
    }
}

Result StoredFrameSize(Bytes input) {
    if (input.empty()) return 0;
    const size_t headSize = FrameHeadSize(input[0]);
    if (headSize == 0) return kFrameBad;
    if (input.size() < headSize) return 0;
    const size_t length = ReadHead(input).length;
    return length > kMaxFrameBody ? kFrameBad : static_cast<Result>(headSize + length);
}

Result CutShortFrame(Bytes input, ShortFrame& head, Bytes& body) {
    if (input.empty()) return 0;
    if (input[0] != kShortFrameFlag) return kFrameBad;
    ByteReader reader(input);
    head = reader.Read<ShortFrame>();
    body = reader.Take(head.lengthWord & kFrameLengthMask);
    return reader.Ok() ? static_cast<Result>(reader.Position()) : 0;
}

ShortFrame HeadForBody(Bytes body) {
    return {.lengthWord = static_cast<uint16_t>(body.size()), .crc = Crc16(body)};
}

Result DecodeFrame(Bytes input, Bytes& frame, MutableBytes expansion) {
    if (input.empty()) return 0;
    const size_t headSize = FrameHeadSize(input[0]);
    if (headSize == 0) return kFrameBad;
    if (expansion.size() < input.size()) return kFrameNoRoom;
    if (input.size() < kLeastShortFrame) return 0;

    const Result size = StoredFrameSize(input);
    if (size <= 0) return size;
    if (input.size() < static_cast<size_t>(size)) return 0;
    const Bytes stored = input.first(size);
    if (Crc16(stored.subspan(headSize)) != ReadHead(stored).crc) return kFrameBad;
    if (!NeedsExpansion(stored)) {
        frame = stored;
        return size;
    }
    const Result expanded = Expand(stored, expansion);
    if (!Failed(expanded)) frame = expansion.first(expanded);
    return expanded;
}

}  // namespace common
