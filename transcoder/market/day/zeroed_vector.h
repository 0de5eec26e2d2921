// A vector for the largest tables of a day: its records are zero from the start, and those that nobody has
// used yet cost neither time nor memory. It is sized once.
#pragma once

#include <cstdlib>
#include <new>
#include <type_traits>
#include <vector>

namespace transcoder {

template <class Record>
struct ZeroedMemory {
    static_assert(std::is_trivially_copyable_v<Record>);
    using value_type = Record;

    ZeroedMemory() = default;
    template <class Other>
    ZeroedMemory(const ZeroedMemory<Other>&) {}
    bool operator==(const ZeroedMemory&) const = default;

    Record* allocate(size_t count) {
        void* const memory = std::calloc(count, sizeof(Record));
        if (!memory) throw std::bad_alloc();
        return static_cast<Record*>(memory);
    }
    void deallocate(Record* memory, size_t) { std::free(memory); }
    // The zeros are there; touching them would cost a page each.
    void construct(Record*) {}
};

template <class Record>
using ZeroedVector = std::vector<Record, ZeroedMemory<Record>>;

}  // namespace transcoder
