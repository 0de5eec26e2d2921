// "contract.dat": the newest Level-2 ticks of a market's securities, kept over a restart. A 32-bit number of
// entries, the entries, then the ticks of each entry, oldest first.
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct ContractTick {
    // HHMMSS.
    int32_t time;
    // Ticks of the security before this one.
    int32_t sequence;
    int32_t price;
    double volume;
};

struct TickFileEntry {
    uint32_t count;
    char code[7];
    // Of its first tick in the file; 0 for a security that had none.
    uint32_t offset;
    // What the security had traded by then, packed; 0 when nobody knows.
    uint32_t dayVolume;
    uint32_t firstSequence;
};
#pragma pack(pop)
static_assert(sizeof(ContractTick) == 20);
static_assert(sizeof(TickFileEntry) == 23 && offsetof(TickFileEntry, offset) == 11);

constexpr int64_t TickFileEntryOffset(int64_t entry) {
    return int64_t{sizeof(uint32_t)} + entry * int64_t{sizeof(TickFileEntry)};
}

}  // namespace common
