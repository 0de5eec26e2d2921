/*
 * Turns the bytes of FAST fields into values. Maps, numbers and texts are runs of bytes with seven
 * data bits apiece, which TakeStopped cuts out up to and including the byte with the stop bit.
 * Unicode texts and byte vectors start with such a number for their length, followed by the bytes
 * themselves. The reads share one position, so fields have to be read in the order of the message.
 */
#include "v5source/decode/fast_reader.h"

#include "common/text_converter.h"

namespace v5 {

using common::Bytes;

namespace {

constexpr uint8_t kStopBit = 0x80;
constexpr int kDataBits = 7;
constexpr uint8_t kDataMask = 0x7F;

bool Is64Bit(FastType type) { return type == FastType::kInt64 || type == FastType::kUint64; }

// A signed number has its sign in the top data bit of its first byte, so bytes must not be empty.
bool IsNegative(FastType type, Bytes bytes) {
    constexpr uint8_t kSign = 0x40;
    return (type == FastType::kInt32 || type == FastType::kInt64) && (bytes[0] & kSign);
}

}  // namespace

int64_t Narrow(FastType type, uint64_t number) {
    if (type == FastType::kInt32) return static_cast<int32_t>(number);
    if (type == FastType::kUint32) return static_cast<uint32_t>(number);
    return static_cast<int64_t>(number);
}

// Empty when none of them has the bit.
Bytes FastReader::TakeStopped(size_t most) {
    const size_t begin = data_.Position();
    for (size_t length = 1; length <= most && data_.Left() > 0; ++length) {
        if (!(data_.Read<uint8_t>() & kStopBit)) continue;
        data_.Seek(begin);
        return data_.Take(length);
    }
    return {};
}

bool FastReader::ReadMap(PresenceMap& map) {
    constexpr size_t kMostBytes = 16;
    const Bytes bytes = TakeStopped(kMostBytes);
    uint64_t bits = 0;
    int shift = 64;
    for (const uint8_t byte : bytes) {
        // Nine bytes fill bits 63 down to 1, with shifts of 57, 50 and so on to 1. Bytes after
        // them are taken from the data but set no bits.
        if ((shift -= kDataBits) <= 0) break;
        bits |= static_cast<uint64_t>(byte & kDataMask) << shift;
    }
    map = PresenceMap(bits);
    return !bytes.empty();
}

bool FastReader::ReadNumber(FastType type, bool isNullable, FastValue& value) {
    const Bytes bytes = TakeStopped(Is64Bit(type) ? 10 : 5);
    if (bytes.empty()) return false;
    // Starting from all ones extends the sign: as an int32 the single byte 0xFF gives -1, and 0x81
    // gives 1.
    uint64_t bits = IsNegative(type, bytes) ? UINT64_MAX : 0;
    for (const uint8_t byte : bytes) bits = bits << kDataBits | (byte & kDataMask);
    const int64_t number = Narrow(type, bits);
    if (isNullable && number == 0) {
        value.Clear();
    } else {
        // Nullable numbers from 0 upwards are sent one higher, which frees 0 for absent, so 0x81
        // means 0. A kUint64 in the upper half looks negative here but is lowered too.
        const bool isAboveZero = number > 0 || type == FastType::kUint64;
        value.SetNumber(isNullable && isAboveZero ? number - 1 : number);
    }
    return true;
}

bool FastReader::ReadText(bool isNullable, FastValue& value) {
    constexpr size_t kMostBytes = 128;
    const Bytes bytes = TakeStopped(kMostBytes);
    if (bytes.empty()) return false;
    if (isNullable && bytes.size() == 1 && bytes[0] == kStopBit) {
        value.Clear();
        return true;
    }
    char text[kMostBytes];
    std::ranges::copy(bytes, text);
    // The last character still carries the stop bit: 0xC1 becomes 0x41.
    text[bytes.size() - 1] &= kDataMask;
    value.SetText(common::FieldText({text, bytes.size()}));
    return true;
}

bool FastReader::ReadUnicode(FastValue& value) {
    Bytes bytes;
    if (!ReadBytes(bytes)) return false;
    value.SetText(common::ToGbk(common::FieldText(common::TextOf(bytes))));
    return true;
}

bool FastReader::ReadBytes(Bytes& bytes) {
    FastValue length;
    if (!ReadNumber(FastType::kUint32, false, length)) return false;
    bytes = data_.Take(static_cast<size_t>(length.GetNumber()));
    return data_.Ok();
}

}  // namespace v5
