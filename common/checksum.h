// The checks that frames, compressed blocks and files carry.
#pragma once

#include <array>

#include "common/bytes.h"

namespace common {

// CRC-16/XMODEM: polynomial 1021h, most significant bit first, no inversion. A result is the next start of a
// CRC taken in pieces.
uint16_t Crc16(Bytes data, uint16_t start = 0);

// The reflected CRC of polynomial EDB88320h, neither started nor ended with an inversion: the usual CRC-32 is
// ~Crc32(data, 0xFFFFFFFF).
uint32_t Crc32(Bytes data, uint32_t start);

// The ones'-complement sum of the Internet protocols over little-endian words.
uint16_t InternetChecksum(Bytes data);

using Md5Digest = std::array<uint8_t, 16>;
Md5Digest Md5(Bytes data);

}  // namespace common
