// Bytes of records, files and wires, and the one reader for all that comes from outside: it never reads
// beyond its data, and one question at the end tells whether everything asked for was there. Numbers are
// little-endian.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

namespace common {

using Bytes = std::span<const uint8_t>;
using MutableBytes = std::span<uint8_t>;

inline Bytes BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline Bytes BytesOf(const void* data, size_t size) { return {static_cast<const uint8_t*>(data), size}; }
inline MutableBytes MutableBytesOf(void* data, size_t size) { return {static_cast<uint8_t*>(data), size}; }

template <class Record>
Bytes RecordBytes(const Record& record) {
    static_assert(std::is_trivially_copyable_v<Record>);
    return {reinterpret_cast<const uint8_t*>(&record), sizeof(Record)};
}

template <class Record>
MutableBytes MutableRecordBytes(Record& record) {
    static_assert(std::is_trivially_copyable_v<Record>);
    return {reinterpret_cast<uint8_t*>(&record), sizeof(Record)};
}

inline std::string_view TextOf(Bytes bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

template <class Record>
std::string_view RecordText(const Record& record) {
    return TextOf(RecordBytes(record));
}

// Of a vector or a span of records.
template <class Records>
Bytes ArrayBytes(const Records& records) {
    return BytesOf(records.data(), records.size() * sizeof(records[0]));
}

template <class Records>
MutableBytes MutableArrayBytes(Records&& records) {
    return MutableBytesOf(records.data(), records.size() * sizeof(records[0]));
}

// The text of a fixed-width field: up to its first zero byte.
inline std::string_view FieldText(std::string_view field) { return field.substr(0, field.find('\0')); }

// Cut to the width, or filled up with zeros.
template <size_t kWidth>
void SetText(char (&field)[kWidth], std::string_view text) {
    std::fill(std::copy_n(text.begin(), std::min(text.size(), kWidth), field), field + kWidth, '\0');
}

class ByteReader {
public:
    explicit ByteReader(Bytes data) : data_(data) {}

    // False once anything was asked for that the data does not hold.
    bool Ok() const { return ok_; }
    size_t Position() const { return position_; }
    size_t Left() const { return data_.size() - position_; }

    void Seek(size_t position) {
        if (position > data_.size())
            ok_ = false;
        else
            position_ = position;
    }

    // The next bytes in place; empty when there are not so many.
    Bytes Take(size_t count) {
        if (count > Left()) {
            ok_ = false;
            return {};
        }
        const Bytes taken = data_.subspan(position_, count);
        position_ += count;
        return taken;
    }

    // A number or a packed record; zero when the data ends before it does.
    template <class Value>
    Value Read() {
        static_assert(std::is_trivially_copyable_v<Value>);
        Value value{};
        const Bytes bytes = Take(sizeof(Value));
        if (!bytes.empty()) std::memcpy(&value, bytes.data(), sizeof(Value));
        return value;
    }

    std::string_view ReadText(size_t width) { return FieldText(TextOf(Take(width))); }

private:
    Bytes data_;
    size_t position_ = 0;
    bool ok_ = true;
};

}  // namespace common
