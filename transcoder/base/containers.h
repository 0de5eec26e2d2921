// Small containers for callers outside; the program itself uses the standard library's. None takes a lock but
// those whose names end in Mt.
#pragma once

#include <cstdint>
#include <iterator>
#include <list>
#include <memory>
#include <utility>

#include "common/bytes.h"
#include "common/loop_buffer.h"
#include "transcoder/base/locks.h"

namespace transcoder {

// A list that owns its items until they are removed. Items stay in place while others come and go.
template <class Item>
class MList {
public:
    // Appends; returns the item's index.
    int Add(std::unique_ptr<Item> item) {
        items_.push_back(std::move(item));
        return GetCount() - 1;
    }
    // Null when the index is out of range.
    Item* GetAt(int index) const {
        return IsValid(index) ? std::next(items_.begin(), index)->get() : nullptr;
    }
    int GetCount() const { return static_cast<int>(items_.size()); }

    // Both hand the items to the caller; an index out of range gives null.
    std::unique_ptr<Item> RemoveAt(int index) {
        if (!IsValid(index)) return nullptr;
        const auto position = std::next(items_.begin(), index);
        std::unique_ptr<Item> item = std::move(*position);
        items_.erase(position);
        return item;
    }
    [[nodiscard]] std::list<std::unique_ptr<Item>> RemoveAll() { return std::exchange(items_, {}); }
    void DeleteAll() { items_.clear(); }

    // The first item, now the last one; null, and nothing moved, with fewer than three items.
    Item* MoveHeadToTail() {
        if (items_.size() < 3) return nullptr;
        items_.splice(items_.end(), items_, items_.begin());
        return items_.back().get();
    }

private:
    bool IsValid(int index) const { return index >= 0 && index < GetCount(); }

    std::list<std::unique_ptr<Item>> items_;
};

// A block of bytes with room for `length` units, of which the first `used` are filled.
struct MByteBuffer {
    uint8_t kind = 255;
    std::unique_ptr<uint8_t[]> data;
    int length = 0;
    int used = 0;

    void Release() {
        data.reset();
        length = used = 0;
    }
};

// Hands out the numbers from 0 on, and again those that were put back, the longest unused one first.
class MResourceRecordSt : public MObject {
public:
    static constexpr const char* kClassName = "MResourceRecordSt";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MResourceRecordSt>; }

    Result Create(uint16_t count);
    Result Get();
    Result Put(uint16_t number);
    void Free() { free_.Free(); }

private:
    common::LoopBuffer<uint16_t> free_;
};

class MResourceRecordMt : public MResourceRecordSt {
public:
    static constexpr const char* kClassName = "MResourceRecordMt";
    using BaseClass = MResourceRecordSt;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MResourceRecordMt>; }

    Result Create(uint16_t count) {
        MSectionLock lock(section_);
        return MResourceRecordSt::Create(count);
    }
    Result Get() {
        MSectionLock lock(section_);
        return MResourceRecordSt::Get();
    }
    Result Put(uint16_t number) {
        MSectionLock lock(section_);
        return MResourceRecordSt::Put(number);
    }
    void Free() {
        MSectionLock lock(section_);
        MResourceRecordSt::Free();
    }

private:
    MCriticalSection section_;
};

// A ring of bytes; one byte of its size stays free.
class MCharLoopGroupSt : public MObject {
public:
    static constexpr const char* kClassName = "MCharLoopGroupSt";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MCharLoopGroupSt>; }

    Result Create(uint32_t size);
    // All bytes or none: their number, or kCharLoopFull.
    Result Put(common::Bytes data);
    // The number of bytes taken.
    Result Get(common::MutableBytes buffer);
    bool IsEmpty() const { return bytes_.GetCount() == 0; }
    void Clear() { bytes_.Clear(); }
    void Free() { bytes_.Free(); }

private:
    common::LoopBuffer<uint8_t> bytes_;
};

class MCharLoopGroupMt : public MCharLoopGroupSt {
public:
    static constexpr const char* kClassName = "MCharLoopGroupMt";
    using BaseClass = MCharLoopGroupSt;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MCharLoopGroupMt>; }

    Result Create(uint32_t size) {
        MSectionLock lock(section_);
        return MCharLoopGroupSt::Create(size);
    }
    Result Put(common::Bytes data) {
        MSectionLock lock(section_);
        return MCharLoopGroupSt::Put(data);
    }
    Result Get(common::MutableBytes buffer) {
        MSectionLock lock(section_);
        return MCharLoopGroupSt::Get(buffer);
    }
    bool IsEmpty() {
        MSectionLock lock(section_);
        return MCharLoopGroupSt::IsEmpty();
    }
    void Clear() {
        MSectionLock lock(section_);
        MCharLoopGroupSt::Clear();
    }
    void Free() {
        MSectionLock lock(section_);
        MCharLoopGroupSt::Free();
    }

private:
    MCriticalSection section_;
};

}  // namespace transcoder
