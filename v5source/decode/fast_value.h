// The value of a FAST field, held in place: a number, or a text of up to 127 bytes.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/text.h"

namespace v5 {

// The types that template files name.
enum class FastType : uint8_t { kUnknown, kText, kInt32, kUint32, kInt64, kUint64, kSequence, kBytes };

class FastValue {
public:
    bool IsAbsent() const { return kind_ == Kind::kAbsent; }
    // 0 for a text and without a value. Numbers of 32 bits are extended by their sign, if they have one.
    int64_t GetNumber() const { return number_; }
    // GBK; empty for a number and without a value.
    std::string_view GetText() const { return {text_, length_}; }

    void Clear() { Set(Kind::kAbsent, 0, 0); }
    void SetNumber(int64_t number) { Set(Kind::kNumber, number, 0); }
    // Texts are cut at a whole character.
    void SetText(std::string_view gbk) {
        Set(Kind::kText, 0, common::Cut(gbk, sizeof text_).copy(text_, sizeof text_));
    }

private:
    enum class Kind : uint8_t { kAbsent, kNumber, kText };

    void Set(Kind kind, int64_t number, size_t length) {
        kind_ = kind;
        number_ = number;
        length_ = static_cast<uint8_t>(length);
    }

    int64_t number_ = 0;
    Kind kind_ = Kind::kAbsent;
    uint8_t length_ = 0;
    char text_[127];
};

}  // namespace v5
