// An array of plain elements that grows up to a maximum. The first elements lie inside the object, so that a
// small table needs no heap. Used by one thread at a time. Indexes and counts are unsigned: a negative index
// is out of range. A failure changes nothing.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <new>
#include <stdexcept>
#include <type_traits>
#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

namespace engine {

// A grown capacity is a multiple of this, so that the maximum counts only up to its last such multiple.
constexpr int32_t kArrayGrowthStep = 256;
constexpr int32_t kDefaultArrayMaximum = 20000;

template <class Element>
class MSelfRiseArrayBase {
    static_assert(std::is_trivially_copyable_v<Element>);

public:
    MSelfRiseArrayBase(const MSelfRiseArrayBase&) = delete;
    MSelfRiseArrayBase& operator=(const MSelfRiseArrayBase&) = delete;

    // The index of the first new element, or kBadArgument, kArrayFull or kNoMemory. The elements may be the
    // array's own.
    Result Add(const Element* elements, uint32_t count) {
        if (!elements || count == 0) return kBadArgument;
        std::unique_ptr<Element[]> oldBlock;
        if (const Result result = Reserve(int64_t{count_} + count, oldBlock); Failed(result)) return result;
        std::copy_n(elements, count, data_ + count_);
        return static_cast<Result>(std::exchange(count_, count_ + count));
    }

    // Puts them before the element at the index, which must exist.
    Result Insert(uint32_t index, const Element* elements, uint32_t count) {
        if (index >= count_) return kBadArgument;
        const Result added = Add(elements, count);
        if (Failed(added)) return added;
        std::rotate(data_ + index, data_ + added, data_ + count_);
        return static_cast<Result>(index);
    }

    // Both take as many as there are from the index on, up to the count, and give their number.
    Result CopyOut(uint32_t index, Element* destination, uint32_t count) const {
        if (index >= count_ || !destination) return kBadArgument;
        count = std::min(count, count_ - index);
        std::copy_n(data_ + index, count, destination);
        return static_cast<Result>(count);
    }

    Result Remove(uint32_t index, uint32_t count) {
        if (index >= count_) return kBadArgument;
        count = std::min(count, count_ - index);
        std::shift_left(data_ + index, data_ + count_, count);
        count_ -= count;
        return static_cast<Result>(count);
    }

    // The storage stays.
    void Clear() { count_ = 0; }

    // Valid until the array grows. Throws beyond the end.
    Element* GetAt(uint32_t index) {
        if (index >= count_) throw std::out_of_range("<MSelfRiseArrayBase>数组序号越界");
        return data_ + index;
    }

    int32_t GetCount() const { return static_cast<int32_t>(count_); }

protected:
    MSelfRiseArrayBase(Element* inlineArea, int32_t inlineRoom, int32_t maximum)
        : data_(inlineArea), capacity_(inlineRoom), maximum_(maximum) {}
    ~MSelfRiseArrayBase() = default;

private:
    // The caller keeps the block that was left for as long as it may read from it.
    Result Reserve(int64_t needed, std::unique_ptr<Element[]>& oldBlock) {
        if (needed <= capacity_) return kSuccess;
        const int64_t capacity = (needed / kArrayGrowthStep + 1) * kArrayGrowthStep;
        if (capacity > maximum_) return kArrayFull;
        std::unique_ptr<Element[]> block(new (std::nothrow) Element[capacity]);
        if (!block) return kNoMemory;

        std::copy_n(data_, count_, block.get());
        oldBlock = std::exchange(block_, std::move(block));
        data_ = block_.get();
        capacity_ = static_cast<int32_t>(capacity);
        return kSuccess;
    }

    Element* data_;
    std::unique_ptr<Element[]> block_;
    uint32_t count_ = 0;
    int32_t capacity_;
    const int32_t maximum_;
};

template <class Element, size_t kInlineBytes = 4096>
class MSelfRiseArray : public MSelfRiseArrayBase<Element> {
public:
    explicit MSelfRiseArray(int32_t maximum = kDefaultArrayMaximum)
        : MSelfRiseArrayBase<Element>(inlineArea_, kInlineRoom, maximum) {}

private:
    static constexpr int32_t kInlineRoom = kInlineBytes / sizeof(Element);
    Element inlineArea_[kInlineRoom];
};

}  // namespace engine
