// The codec of the data service's long replies: LZW with codes of 12 bits, most significant bit first. Codes
// from 256 on are strings in the order in which they came up; a full dictionary stays as it is. Code 4095
// ends the stream, and a zero code stands behind it as far as it fills whole bytes.
#pragma once

#include <optional>
#include <vector>

#include "common/bytes.h"

namespace terminal {

class CLZW {
public:
    static std::vector<uint8_t> Compress(common::Bytes data);
    // The data, or as much of its beginning as was asked for. Nothing when the stream is damaged or cut off.
    static std::optional<std::vector<uint8_t>> Expand(common::Bytes stream, size_t atMost);
};

}  // namespace terminal
