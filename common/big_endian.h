// A number of a packed record whose most significant byte comes first.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

namespace common {

template <class Value>
struct BigEndian {
    uint8_t bytes[sizeof(Value)];

    BigEndian() = default;
    constexpr explicit BigEndian(Value value) : bytes{} {
        const auto native = std::bit_cast<BigEndian>(value);
        std::reverse_copy(std::begin(native.bytes), std::end(native.bytes), std::begin(bytes));
    }
    constexpr BigEndian& operator=(Value value) { return *this = BigEndian(value); }
    constexpr operator Value() const {
        BigEndian native{};
        std::reverse_copy(std::begin(bytes), std::end(bytes), std::begin(native.bytes));
        return std::bit_cast<Value>(native.bytes);
    }
};

}  // namespace common
