#include "common/lzw.h"

#include <algorithm>

#include "common/checksum.h"

namespace common {
namespace {

constexpr uint32_t kEndCode = 256;
constexpr uint32_t kWidenCode = 257;
constexpr uint16_t kFirstWidth = 9;
constexpr uint16_t kMaxWidth = 16;

// Repeats a string of the output at its end. The string may reach one byte beyond what the output holds: that
// byte is then the first one written here.
void RepeatString(const uint8_t* string, size_t length, uint8_t* target, size_t room) {
    // Most strings are short, and a move of fixed size is much faster than a counted one.
    constexpr size_t kChunk = 16;
    if (length <= kChunk && room >= kChunk) {
        uint8_t chunk[kChunk];
        std::memcpy(chunk, string, kChunk);
        std::memcpy(target, chunk, kChunk);
    } else {
        std::memcpy(target, string, length - 1);
    }
    target[length - 1] = string[length - 1];
}

}  // namespace

template <LzwForm kForm>
auto LzwCodec<kForm>::FindEntry(uint32_t prefix, uint8_t byte) -> Entry& {
    size_t slot = (prefix ^ uint32_t{byte} << kForm.hashShift) % kForm.codeEnd;
    const size_t step = slot == 0 ? 1 : kForm.codeEnd - slot;
    for (;;) {
        Entry& entry = entries_[slot];
        if (entry.code == 0 || (entry.prefix == prefix && entry.byte == byte)) return entry;
        slot = slot < step ? slot + kForm.codeEnd - step : slot - step;
    }
}

template <LzwForm kForm>
Result LzwCodec<kForm>::Compress(Bytes data, MutableBytes out) {
    if (data.size() > kForm.maxInput) return kLzwBadArgument;
    if (data.empty()) return kBitsFull;

    const size_t limit = std::min(data.size(), out.size());
    size_t position = 0;
    uint16_t width = kFirstWidth;
    const auto put = [&](uint32_t code) {
        const Result result = PutBits(out.data(), limit, position, code, width);
        position += width;
        return result;
    };

    std::ranges::fill(out, 0);
    entries_.fill({});
    uint32_t nextCode = kForm.firstCode;
    uint32_t prefix = data[0];
    for (const uint8_t byte : data.subspan(1)) {
        Entry& entry = FindEntry(prefix, byte);
        if (entry.code != 0) {
            prefix = entry.code;
            continue;
        }
        entry = {static_cast<uint16_t>(nextCode++), static_cast<uint16_t>(prefix), byte};
        if (Failed(put(prefix))) return kBitsFull;
        prefix = byte;

        if (nextCode == kForm.codeEnd) {
            put(kForm.restartCode);
            entries_.fill({});
            nextCode = kForm.firstCode;
            width = kFirstWidth;
        } else if (nextCode == 1u << width) {
            put(kWidenCode);
            ++width;
        }
    }
    put(prefix);
    if (Failed(put(kEndCode))) return kBitsFull;
    return static_cast<Result>((position + 7) / 8);
}

template <LzwForm kForm>
Result LzwCodec<kForm>::Decompress(Bytes stream, MutableBytes out) {
    const size_t room = std::min<size_t>(out.size(), INT32_MAX);
    uint32_t written = 0;
    size_t position = 0;
    uint16_t width = kFirstWidth;
    // Below the first code while the dictionary has no string yet to build on.
    uint32_t nextCode = kForm.firstCode - 1;
    Place last{};
    for (;;) {
        uint32_t code;
        const Result result = GetBits(stream.data(), stream.size() * 8, position, &code, width);
        if (Failed(result)) return result;
        position += width;

        if (code == kEndCode && written > 0) return static_cast<Result>(written);
        if (code > 255 && nextCode < kForm.firstCode) return kLzwBadCode;
        if (code == kWidenCode) {
            if (++width > kMaxWidth) return kLzwBadCode;
            continue;
        }
        if (code == kForm.restartCode) {
            nextCode = kForm.firstCode - 1;
            width = kFirstWidth;
            continue;
        }

        // The new string is the last one and the byte behind it, the first of the string that this code
        // stands for.
        if (code > nextCode || nextCode == kForm.codeEnd) return kLzwBadCode;
        places_[nextCode++] = {last.start, last.length + 1};

        const Place string = code > 255 ? places_[code] : Place{written, 1};
        if (string.length > room - written) return kLzwNoRoom;
        if (code > 255) {
            RepeatString(&out[string.start], string.length, &out[written], room - written);
        } else {
            out[written] = static_cast<uint8_t>(code);
        }
        last = {written, string.length};
        written += string.length;
    }
}

template <class Codec, class Length>
Result LzwCrcCodec<Codec, Length>::Compress(Bytes data, MutableBytes out) {
    if (out.size() < sizeof(uint16_t)) return kLzwBadArgument;
    const Result length = Codec::Compress(data, out.subspan(sizeof(uint16_t)));
    if (Failed(length)) return length;
    const uint16_t crc = Crc16(data.first(static_cast<Length>(data.size())));
    std::memcpy(out.data(), &crc, sizeof(crc));
    return length + static_cast<Result>(sizeof(crc));
}

template <class Codec, class Length>
Result LzwCrcCodec<Codec, Length>::Decompress(Bytes stream, MutableBytes out) {
    ByteReader reader(stream);
    const uint16_t crc = reader.Read<uint16_t>();
    if (!reader.Ok()) return kLzwBadArgument;
    const Result length = Codec::Decompress(reader.Take(reader.Left()), out);
    if (Failed(length)) return length;
    return Crc16(out.first(static_cast<Length>(length))) == crc ? length : kLzwBadChecksum;
}

template class LzwCodec<kLzw4K>;
template class LzwCodec<kLzw8K>;
template class LzwCodec<kLzw32K>;
template class LzwCrcCodec<MLZW>;
template class LzwCrcCodec<MLZW8K>;
template class LzwCrcCodec<MLZW32K>;
template class LzwCrcCodec<MLZW32K, uint16_t>;

}  // namespace common
