// A table of a market's records, found by position and by code. Any thread may call anything; each call is
// one step under the table's lock. Only new records and codes allocate, and only a position that gets another
// code may need a search through the table.
#pragma once

#include <optional>
#include <vector>

#include "PublicLibrary/DriverData/code_index.h"
#include "PublicLibrary/DriverData/frames.h"
#include "PublicLibrary/EngineLib/UnitCode/locks.h"

namespace driverdata {

template <class Record>
std::string_view CodeOf(const Record& record) {
    if constexpr (requires { record.day.code; })
        return {record.day.code, sizeof(record.day.code)};
    else
        return {record.code, sizeof(record.code)};
}

enum class Change : uint8_t { kNone, kChanged, kAbsent };

template <class Record>
class MRecordTable final : public FrameSource {
public:
    // Frames count in 16 bits.
    static constexpr size_t kMostRecords = UINT16_MAX;

    // Room is made for so many more records at a time.
    explicit MRecordTable(size_t growth) : growth_(growth) {}

    size_t RecordSize() const override { return sizeof(Record); }
    size_t GetCount() const override {
        const engine::MLocalSection hold(&section_);
        return records_.size();
    }
    size_t GetCapacity() const override {
        const engine::MLocalSection hold(&section_);
        return records_.capacity();
    }

    // Keeps the room.
    void Clear() {
        const engine::MLocalSection hold(&section_);
        records_.clear();
        codes_.Clear();
    }
    // All or none: false beyond kMostRecords.
    bool Append(std::span<const Record> records) {
        const engine::MLocalSection hold(&section_);
        return Add(records);
    }
    bool Append(const Record& record) { return Append(std::span(&record, 1)); }
    // Overwrites the record of a code that the table has.
    bool AppendOrUpdate(const Record& record) {
        const engine::MLocalSection hold(&section_);
        return Update(codes_.Find(CodeOf(record)), record) != Change::kAbsent || Add(std::span(&record, 1));
    }
    // Leaves the record of a code that the table has.
    bool AppendIfAbsent(const Record& record) {
        const engine::MLocalSection hold(&section_);
        return codes_.Find(CodeOf(record)) != CodeIndex::kAbsent || Add(std::span(&record, 1));
    }
    // Fills up with empty records, for those that come in another order. False beyond kMostRecords.
    bool GrowTo(size_t count) {
        const engine::MLocalSection hold(&section_);
        if (!MakeRoom(count)) return false;
        if (count > records_.size()) records_.resize(count);
        return true;
    }

    // The first one with the code, or CodeIndex::kAbsent.
    int32_t FindCodePosition(std::string_view code) const {
        const engine::MLocalSection hold(&section_);
        return codes_.Find(code);
    }
    std::optional<Record> GetAt(size_t position) const {
        const engine::MLocalSection hold(&section_);
        if (position >= records_.size()) return std::nullopt;
        return records_[position];
    }
    std::optional<Record> GetByCode(std::string_view code) const {
        const engine::MLocalSection hold(&section_);
        const int32_t position = codes_.Find(code);
        if (position == CodeIndex::kAbsent) return std::nullopt;
        return records_[position];
    }
    std::vector<Record> CopyRange(size_t start, size_t most) const {
        const engine::MLocalSection hold(&section_);
        const std::span<const Record> range = Range(start, most);
        return {range.begin(), range.end()};
    }
    size_t CopyRecords(size_t first, common::MutableBytes out) const override {
        const engine::MLocalSection hold(&section_);
        const std::span<const Record> range = Range(first, out.size() / sizeof(Record));
        std::ranges::copy(common::ArrayBytes(range), out.begin());
        return range.size();
    }

    // Whatever code stands there. kAbsent behind the end, and for a position that wasn't found.
    Change UpdateAt(size_t position, const Record& record) {
        const engine::MLocalSection hold(&section_);
        return Update(position, record);
    }
    Change UpdateByCode(const Record& record) {
        const engine::MLocalSection hold(&section_);
        return Update(codes_.Find(CodeOf(record)), record);
    }
    // The edit gets the record of a code, and changes what it wants to.
    template <class Edit>
    Change EditByCode(std::string_view code, Edit edit) {
        const engine::MLocalSection hold(&section_);
        const int32_t position = codes_.Find(code);
        if (position == CodeIndex::kAbsent) return Change::kAbsent;
        Record record = records_[position];
        edit(record);
        return Update(position, record);
    }

private:
    bool MakeRoom(size_t count) {
        if (count > kMostRecords) return false;
        size_t capacity = records_.capacity();
        if (count <= capacity) return true;
        capacity += (count - capacity + growth_ - 1) / growth_ * growth_;
        codes_.Reserve(capacity);
        records_.reserve(capacity);
        return true;
    }
    bool Add(std::span<const Record> records) {
        if (!MakeRoom(records_.size() + records.size())) return false;
        for (const Record& record : records) {
            codes_.Set(records_.size(), CodeOf(record));
            records_.push_back(record);
        }
        return true;
    }
    Change Update(size_t position, const Record& record) {
        if (position >= records_.size()) return Change::kAbsent;
        codes_.Set(position, CodeOf(record));
        Record& old = records_[position];
        if (std::memcmp(&old, &record, sizeof(record)) == 0) return Change::kNone;
        old = record;
        return Change::kChanged;
    }
    std::span<const Record> Range(size_t start, size_t most) const {
        if (start >= records_.size()) return {};
        return std::span(records_).subspan(start, std::min(most, records_.size() - start));
    }

    const size_t growth_;
    mutable engine::MCriticalSection section_;
    std::vector<Record> records_;
    CodeIndex codes_;
};

}  // namespace driverdata
