// Values of 1 to 64 bits at any bit position of a buffer. Position 0 is the most significant bit of the first
// byte, and a value's most significant bit comes first. The buffer's size is in bytes for writing and in bits
// for reading. Each function gives 1 or the first failure.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "common/result.h"

namespace common {

// A null pointer, or a width of 0 or above what the value holds.
constexpr Result kBitsBadArgument = Failure(0xA0000002);
constexpr Result kBitsEnd = Failure(0xA000000F);
constexpr Result kBitsFull = Failure(0xA0000029);

// Adds bits to a buffer that was zeroed before, and refuses to touch its last four bytes.
Result PutBits(uint8_t* buffer, size_t size, size_t position, uint32_t value, uint16_t width);
// Inline, because the expansion of a frame spends much of its time here.
inline Result GetBits(const uint8_t* buffer, size_t bitCount, size_t position, uint32_t* value,
                      uint16_t width) {
    if (!buffer || !value || width == 0 || width > 32) return kBitsBadArgument;
    if (position > bitCount || width > bitCount - position) return kBitsEnd;

    const uint8_t* const first = buffer + position / 8;
    const size_t left = (bitCount + 7) / 8 - position / 8;
    uint64_t word = 0;
    if (left >= sizeof(word))
        std::memcpy(&word, first, sizeof(word));
    else
        std::memcpy(&word, first, left);
    *value = static_cast<uint32_t>(__builtin_bswap64(word) << position % 8 >> (64 - width));
    return kSuccess;
}

// Above 32 bits the value's low half comes first, whole, and the rest of its high half after it.
Result PutBits64(uint8_t* buffer, size_t size, size_t position, uint64_t value, uint16_t width);
Result GetBits64(const uint8_t* buffer, size_t bitCount, size_t position, uint64_t* value, uint16_t width);

Result PutBytes(uint8_t* buffer, size_t size, size_t position, const uint8_t* bytes, uint16_t count);
Result GetBytes(const uint8_t* buffer, size_t bitCount, size_t position, uint8_t* bytes, uint16_t count);

}  // namespace common
