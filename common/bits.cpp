#include "common/bits.h"

namespace common {
namespace {

constexpr size_t kSpareBytes = 4;

}  // namespace

Result PutBits(uint8_t* buffer, size_t size, size_t position, uint32_t value, uint16_t width) {
    if (!buffer || width == 0 || width > 32) return kBitsBadArgument;
    const size_t last = position + width - 1;
    if (last / 8 + kSpareBytes >= size) return kBitsFull;

    uint64_t bits = uint64_t{value & UINT32_MAX >> (32 - width)} << (7 - last % 8);
    for (size_t byte = last / 8; bits != 0; --byte, bits >>= 8) buffer[byte] |= static_cast<uint8_t>(bits);
    return kSuccess;
}

Result PutBits64(uint8_t* buffer, size_t size, size_t position, uint64_t value, uint16_t width) {
    const uint32_t low = static_cast<uint32_t>(value);
    if (width <= 32) return PutBits(buffer, size, position, low, width);
    const Result result = PutBits(buffer, size, position, low, 32);
    if (Failed(result)) return result;
    return PutBits(buffer, size, position + 32, static_cast<uint32_t>(value >> 32), width - 32);
}

Result GetBits64(const uint8_t* buffer, size_t bitCount, size_t position, uint64_t* value, uint16_t width) {
    if (!value) return kBitsBadArgument;
    uint32_t low = 0;
    uint32_t high = 0;
    Result result = GetBits(buffer, bitCount, position, &low, width > 32 ? 32 : width);
    if (!Failed(result) && width > 32) result = GetBits(buffer, bitCount, position + 32, &high, width - 32);
    if (!Failed(result)) *value = uint64_t{high} << 32 | low;
    return result;
}

Result PutBytes(uint8_t* buffer, size_t size, size_t position, const uint8_t* bytes, uint16_t count) {
    if (!buffer || !bytes) return kBitsBadArgument;
    for (size_t i = 0; i < count; ++i) {
        const Result result = PutBits(buffer, size, position + i * 8, bytes[i], 8);
        if (Failed(result)) return result;
    }
    return kSuccess;
}

Result GetBytes(const uint8_t* buffer, size_t bitCount, size_t position, uint8_t* bytes, uint16_t count) {
    if (!buffer || !bytes) return kBitsBadArgument;
    for (size_t i = 0; i < count; ++i) {
        uint32_t byte;
        const Result result = GetBits(buffer, bitCount, position + i * 8, &byte, 8);
        if (Failed(result)) return result;
        bytes[i] = static_cast<uint8_t>(byte);
    }
    return kSuccess;
}

}  // namespace common
