// Reads the values of FAST messages. Most are as long as it takes until a byte with its top bit, at most so
// many bytes. Every read gives false for a value that is longer or goes beyond the data.
#pragma once

#include "common/bytes.h"
#include "v5source/decode/fast_value.h"

namespace v5 {

// Which fields are in a message.
class PresenceMap {
public:
    explicit PresenceMap(uint64_t bits = 0) : bits_(bits) {}
    // Those behind the first 63 are missing.
    bool Has(int bit) const { return bit < 64 && (bits_ << bit) >> 63; }

private:
    // The first is the most significant.
    uint64_t bits_;
};

class FastReader {
public:
    explicit FastReader(common::Bytes data) : data_(data) {}

    size_t Position() const { return data_.Position(); }
    size_t Left() const { return data_.Left(); }

    bool ReadMap(PresenceMap& map);
    // A nullable one may be absent.
    bool ReadNumber(FastType type, bool isNullable, FastValue& value);
    bool ReadText(bool isNullable, FastValue& value);
    // Both have their length in front.
    bool ReadUnicode(FastValue& value);
    bool ReadBytes(common::Bytes& bytes);

private:
    common::Bytes TakeStopped(size_t most);

    common::ByteReader data_;
};

// A number as the type holds it, extended by its sign, if it has one.
int64_t Narrow(FastType type, uint64_t number);

}  // namespace v5
