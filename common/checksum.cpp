#include "common/checksum.h"

#include <algorithm>
#include <bit>

namespace common {
namespace {

constexpr size_t kCrc16Step = 8;

// Table k holds the CRC of each byte with k zero bytes behind it, so that the bytes of one step are looked up
// independently of each other.
constexpr auto kCrc16Tables = [] {
    std::array<std::array<uint16_t, 256>, kCrc16Step> tables{};
    for (size_t byte = 0; byte < 256; ++byte) {
        uint16_t crc = static_cast<uint16_t>(byte << 8);
        for (auto& table : tables) {
            for (int bit = 0; bit < 8; ++bit)
                crc = static_cast<uint16_t>(crc << 1 ^ (crc & 0x8000 ? 0x1021 : 0));
            table[byte] = crc;
        }
    }
    return tables;
}();

constexpr auto kCrc32Table = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < 256; ++byte) {
        uint32_t crc = byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
        table[byte] = crc;
    }
    return table;
}();

constexpr size_t kMd5Block = 64;
// The bit count at the end of the last block.
constexpr size_t kMd5CountSize = 8;

using Md5State = std::array<uint32_t, 4>;

// The integer parts of 2^32 * |sin(i + 1)|.
constexpr uint32_t kMd5Constants[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391,
};
constexpr int kMd5Shifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

void AddMd5Block(Md5State& state, const uint8_t* block) {
    uint32_t words[16];
    std::memcpy(words, block, kMd5Block);

    auto [a, b, c, d] = state;
    for (uint32_t i = 0; i < 64; ++i) {
        const uint32_t round = i / 16;
        uint32_t mixed;
        uint32_t word;
        switch (round) {
            case 0:
                mixed = (b & c) | (~b & d), word = i;
                break;
            case 1:
                mixed = (d & b) | (~d & c), word = 5 * i + 1;
                break;
            case 2:
                mixed = b ^ c ^ d, word = 3 * i + 5;
                break;
            default:
                mixed = c ^ (b | ~d), word = 7 * i;
                break;
        }
        const uint32_t sum = a + mixed + kMd5Constants[i] + words[word % 16];
        a = d, d = c, c = b;
        b += std::rotl(sum, kMd5Shifts[round][i % 4]);
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

}  // namespace

uint16_t Crc16(Bytes data, uint16_t start) {
    const auto& tables = kCrc16Tables;
    uint32_t crc = start;
    for (; data.size() >= kCrc16Step; data = data.subspan(kCrc16Step)) {
        crc = tables[7][data[0] ^ crc >> 8] ^ tables[6][data[1] ^ (crc & 0xFF)] ^ tables[5][data[2]] ^
              tables[4][data[3]] ^ tables[3][data[4]] ^ tables[2][data[5]] ^ tables[1][data[6]] ^
              tables[0][data[7]];
    }
    for (const uint8_t byte : data) crc = tables[0][byte ^ crc >> 8] ^ (crc << 8 & 0xFFFF);
    return static_cast<uint16_t>(crc);
}

uint32_t Crc32(Bytes data, uint32_t start) {
    uint32_t crc = start;
    for (const uint8_t byte : data) crc = kCrc32Table[(crc ^ byte) & 0xFF] ^ crc >> 8;
    return crc;
}

uint16_t InternetChecksum(Bytes data) {
    uint64_t sum = 0;
    for (size_t i = 0; i < data.size(); ++i) sum += i % 2 == 0 ? data[i] : data[i] << 8;
    while (sum > 0xFFFF) sum = (sum >> 16) + (sum & 0xFFFF);
    return static_cast<uint16_t>(~sum);
}

Md5Digest Md5(Bytes data) {
    Md5State state{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    const uint64_t bitCount = data.size() * 8;
    for (; data.size() >= kMd5Block; data = data.subspan(kMd5Block)) AddMd5Block(state, data.data());

    // What is left, a bit set behind it, zeros and the count fill one block, or two.
    std::array<uint8_t, 2 * kMd5Block> tail{};
    std::ranges::copy(data, tail.begin());
    tail[data.size()] = 0x80;
    const size_t tailSize = data.size() + 1 + kMd5CountSize <= kMd5Block ? kMd5Block : 2 * kMd5Block;
    std::memcpy(&tail[tailSize - kMd5CountSize], &bitCount, kMd5CountSize);
    for (size_t at = 0; at < tailSize; at += kMd5Block) AddMd5Block(state, &tail[at]);

    return std::bit_cast<Md5Digest>(state);
}

}  // namespace common
