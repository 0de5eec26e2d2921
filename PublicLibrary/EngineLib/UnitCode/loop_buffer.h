// A ring of elements of one type. It holds one element less than its capacity and takes no lock.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/loop_buffer.h"

namespace engine {

template <class Element>
class MLoopbuf {
public:
    // Frees what it held before.
    Result Alloc(uint32_t capacity) {
        Free();
        if (capacity == 0) return kBadArgument;
        isAllocated_ = ring_.Create(capacity - 1);
        return isAllocated_ ? kSuccess : kNoMemory;
    }
    void Free() {
        ring_.Free();
        isAllocated_ = false;
    }

    // All elements or none: their number, or kLoopbufFull.
    Result Put(std::span<const Element> elements) {
        if (!isAllocated_) return kNotInitialised;
        return ring_.Put(elements) ? static_cast<Result>(elements.size()) : kLoopbufFull;
    }
    // As many as there are and fit: their number, or kLoopbufEmpty.
    Result Get(std::span<Element> elements) {
        if (!isAllocated_) return kNotInitialised;
        return GetCount() > 0 ? static_cast<Result>(ring_.Get(elements)) : kLoopbufEmpty;
    }
    uint32_t GetCount() const { return static_cast<uint32_t>(ring_.GetCount()); }

private:
    common::LoopBuffer<Element> ring_;
    bool isAllocated_ = false;
};

}  // namespace engine
