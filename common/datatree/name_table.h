// "nametbl", the securities of a market in the order of all its files: one record each.
#pragma once

#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct NameRecord {
    // (market + 1) x 16 + category.
    uint8_t kind;
    char code[6];
    // Padded with blanks; the code when there is no name.
    char name[8];
    uint8_t reserved;
};
#pragma pack(pop)
static_assert(sizeof(NameRecord) == 16);

constexpr uint8_t KindByte(int market, int category) {
    return static_cast<uint8_t>((market + 1) * 16 + category % 16);
}
// -1 for what is no kind.
constexpr int MarketOfKind(uint8_t kind) { return kind / 16 - 1; }
constexpr int CategoryOfKind(uint8_t kind) { return kind % 16; }

}  // namespace common
