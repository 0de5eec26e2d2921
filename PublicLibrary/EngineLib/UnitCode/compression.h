// The LZW codecs and fields of bits under the names that callers outside know; the drivers themselves have
// them from common/. A buffer's length is in bytes for writing and in bits for reading.
#pragma once

#include "common/bits.h"
#include "common/lzw.h"

namespace engine {

using common::MLZW, common::MLZW8K, common::MLZW32K, common::MLZWBase;
using common::MLZWCrc, common::MLZW8KCrc, common::MLZW32KCrc;

constexpr auto WriteBits = common::PutBits;
constexpr auto WriteBytes = common::PutBytes;
constexpr auto ReadBits = common::GetBits;
constexpr auto ReadBytes = common::GetBytes;

inline common::Result WriteBits64(uint8_t* buffer, size_t length, size_t position, uint32_t low,
                                  uint32_t high, uint16_t width) {
    return common::PutBits64(buffer, length, position, uint64_t{high} << 32 | low, width);
}

// The low word comes first.
inline common::Result ReadBits64(const uint8_t* data, size_t length, size_t position, uint32_t words[2],
                                 uint16_t width) {
    if (!words) return common::kBitsBadArgument;
    uint64_t value = 0;
    const common::Result result = common::GetBits64(data, length, position, &value, width);
    words[0] = static_cast<uint32_t>(value);
    words[1] = static_cast<uint32_t>(value >> 32);
    return result;
}

}  // namespace engine
