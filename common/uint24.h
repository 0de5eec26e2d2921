// A number in three bytes, as packed records carry it: the low 24 bits, little-endian.
#pragma once

#include <cstdint>

namespace common {

struct Uint24 {
    uint8_t bytes[3];

    constexpr Uint24& operator=(uint32_t value) {
        bytes[0] = static_cast<uint8_t>(value);
        bytes[1] = static_cast<uint8_t>(value >> 8);
        bytes[2] = static_cast<uint8_t>(value >> 16);
        return *this;
    }
    constexpr operator uint32_t() const {
        return bytes[0] | uint32_t{bytes[1]} << 8 | uint32_t{bytes[2]} << 16;
    }
};
static_assert(sizeof(Uint24) == 3);

}  // namespace common
