// The blocks in which upstream servers send their bulk data: records whose fields take as many bits as their
// value needs. A field begins with a prefix that tells how many follow. How many records there are is not
// told: the end of the block ends them.
//
// A record names its fields once, in their order, for reading and for writing:
//
//     struct ClosePrice {
//         uint16_t security;
//         uint32_t price;
//         template <class Coder>
//         void Code(Coder& coder) {
//             coder.Code(kIndexField, security);
//             coder.Code(kPriceField, price);
//         }
//     };
//     FieldReader block(data);
//     for (ClosePrice record; block.Read(record);) Apply(record);
//
// A block can also hold the plain values of its fields. Nothing is allocated for a field.
#pragma once

#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "common/bits.h"
#include "common/bytes.h"

namespace common {

struct FieldCoding {
    struct Class {
        uint8_t prefix;
        uint8_t prefixBits;
        uint8_t valueBits;
    };

    constexpr FieldCoding(std::initializer_list<Class> list, bool hasSign = false) : isSigned(hasSign) {
        for (const Class& each : list) classes[count++] = each;
    }

    // From the fewest bits to the most: a value goes into the first one that holds it.
    Class classes[7]{};
    uint8_t count = 0;
    // A bit in front tells that the value is below zero.
    bool isSigned;
};

inline constexpr FieldCoding kByte3Field{{0b0, 1, 3}, {0b1, 1, 8}};
inline constexpr FieldCoding kByte4Field{{0b0, 1, 4}, {0b1, 1, 8}};
inline constexpr FieldCoding kIndexField{{0b0, 1, 9}, {0b10, 2, 11}, {0b11, 2, 16}};
inline constexpr FieldCoding kPriceField{{0b00, 2, 10}, {0b01, 2, 14}, {0b10, 2, 22}, {0b11, 2, 32}};
inline constexpr FieldCoding kDeltaField{{0b00, 2, 3}, {0b01, 2, 8}, {0b10, 2, 16}, {0b11, 2, 32}};
inline constexpr FieldCoding kSignedDeltaField{{{0b00, 2, 3}, {0b01, 2, 8}, {0b10, 2, 16}, {0b11, 2, 32}},
                                               true};
inline constexpr FieldCoding kVolumeField{{0b00, 2, 10},   {0b01, 2, 14},   {0b10, 2, 18},  {0b1100, 4, 22},
                                          {0b1101, 4, 26}, {0b1110, 4, 30}, {0b1111, 4, 40}};
inline constexpr FieldCoding kSmallVolumeField{{0b00, 2, 6}, {0b01, 2, 10}, {0b10, 2, 18}, {0b11, 2, 40}};
inline constexpr FieldCoding kCountField{{0b00, 2, 2}, {0b01, 2, 5}, {0b10, 2, 10}, {0b11, 2, 32}};
inline constexpr FieldCoding kStepField{
    {0b0, 1, 1}, {0b10, 2, 3}, {0b110, 3, 8}, {0b1110, 4, 16}, {0b1111, 4, 32}};
inline constexpr FieldCoding kFlagField{{0, 0, 1}};

inline constexpr FieldCoding kAmountField{{0b00, 2, 7}, {0b01, 2, 10}, {0b10, 2, 17}, {0b11, 2, 32}};
inline constexpr FieldCoding kDateField{{0b00, 2, 12}, {0b01, 2, 16}, {0b10, 2, 20}, {0b11, 2, 32}};
inline constexpr FieldCoding kTimeField{{0b0, 1, 14}, {0b1, 1, 16}};

// The first byte of a block with plain values. Else it has the number of spare bits at the end.
constexpr uint8_t kPlainBlock = 0xFF;

class FieldReader {
public:
    explicit FieldReader(Bytes block);

    // False at the end of the block, also inside a record; what the record holds then means nothing.
    template <class Record>
    bool Read(Record& record) {
        if (isWhole_) record.Code(*this);
        return isWhole_;
    }

    // For records. Volumes are whole numbers in a double.
    template <class Value>
    void Code(const FieldCoding& coding, Value& value) {
        if (isPlain_) return TakePlain(value);
        const bool isBelow = coding.isSigned && TakeBits(1) != 0;
        const auto number = static_cast<int64_t>(TakeBits(TakeClass(coding).valueBits));
        value = static_cast<Value>(isBelow ? -number : number);
    }
    // An amount of money, of which only the leading digits travel.
    void CodeAmount(float& value);
    // YYYYMMDD and HHMMSS.
    void CodeDate(uint32_t& value);
    void CodeTime(uint32_t& value);
    void CodeBytes(char (&value)[8]);

private:
    uint64_t TakeBits(uint16_t count) {
        uint64_t bits = 0;
        if (isWhole_ && count > 0)
            isWhole_ = !Failed(GetBits64(block_.data(), bitCount_, position_, &bits, count));
        position_ += count;
        return bits;
    }
    const FieldCoding::Class& TakeClass(const FieldCoding& coding);
    template <class Value>
    void TakePlain(Value& value) {
        const size_t at = position_ / 8;
        position_ += sizeof(value) * 8;
        isWhole_ = isWhole_ && position_ <= bitCount_;
        if (isWhole_) std::memcpy(&value, block_.data() + at, sizeof(value));
    }

    const Bytes block_;
    size_t bitCount_ = 0;
    size_t position_ = 8;
    bool isPlain_ = false;
    bool isWhole_ = false;
};

class FieldWriter {
public:
    // A block never gets more bytes than the room.
    explicit FieldWriter(size_t room, bool isPlain = false);

    // False, with nothing changed, when the record doesn't fit.
    template <class Record>
    bool Write(Record record) {
        const size_t before = position_;
        record.Code(*this);
        if (position_ <= room_ * 8) return true;
        CutBack(before);
        return false;
    }
    // The block so far; more records may follow.
    Bytes GetBlock();
    bool IsEmpty() const { return position_ == 8; }
    // Begins the next block.
    void Clear() { CutBack(8); }

    // For records, as those of the reader.
    template <class Value>
    void Code(const FieldCoding& coding, Value value) {
        if (isPlain_) return PutPlain(value);
        if constexpr (std::is_floating_point_v<Value>) value = std::trunc(std::max(0.0, value + 0.5));
        const bool isBelow = value < Value{0};
        if (coding.isSigned) PutBits(isBelow, 1);
        const auto number = static_cast<uint64_t>(isBelow ? -static_cast<double>(value) : value);
        PutNumber(coding, number);
    }
    void CodeAmount(float value);
    void CodeDate(uint32_t value);
    void CodeTime(uint32_t value);
    void CodeBytes(const char (&value)[8]);

private:
    void PutBits(uint64_t bits, uint16_t count);
    void PutClass(const FieldCoding::Class& fieldClass, uint64_t number);
    void PutNumber(const FieldCoding& coding, uint64_t number);
    template <class Value>
    void PutPlain(const Value& value) {
        const size_t at = position_ / 8;
        position_ += sizeof(value) * 8;
        if (position_ <= room_ * 8) std::memcpy(block_.data() + at, &value, sizeof(value));
    }
    void CutBack(size_t position);

    const size_t room_;
    const bool isPlain_;
    std::vector<uint8_t> block_;
    size_t position_ = 8;
};

}  // namespace common
