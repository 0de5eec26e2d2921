// The string class that names, settings and formatted texts pass as: GBK bytes without a zero inside.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "common/result.h"

namespace transcoder {

class MString {
 public:
    MString() = default;
    MString(const char* text) : text_(text ? text : "") {}
    MString(std::string_view text) : text_(text.substr(0, text.find('\0'))) {}
    MString(const std::string& text) : MString(std::string_view(text)) {}
    explicit MString(char character, uint16_t count = 1);
    explicit MString(signed char character, uint16_t count = 1)
        : MString(static_cast<char>(character), count) {}
    explicit MString(unsigned char character, uint16_t count = 1)
        : MString(static_cast<char>(character), count) {}
    // Printed as signed numbers, whatever their type.
    explicit MString(int16_t number) : MString(static_cast<int32_t>(number)) {}
    explicit MString(uint16_t number) : MString(static_cast<int32_t>(number)) {}
    explicit MString(int32_t number);
    explicit MString(uint32_t number) : MString(static_cast<int32_t>(number)) {}

    MString& operator+=(const MString& text);
    friend MString operator+(MString left, const MString& right) {
        left += right;
        return left;
    }

    // Byte by byte, as unsigned bytes, with case.
    auto operator<=>(const MString&) const = default;

    operator std::string_view() const { return text_; }
    const char* GetBuffer() const { return text_.c_str(); }
    int GetLength() const { return static_cast<int>(text_.size()); }
    bool IsEmpty() const { return text_.empty(); }

    // Only ASCII letters change.
    void MakeUpper();
    void MakeLower();
    // The byte offset of the first occurrence, or kSubstringNotFound.
    common::Result Find(const MString& text) const;
    // 0 beyond the end.
    char GetAt(uint16_t offset) const;
    // 1, or kBadOffset at or beyond the end. A zero ends the text there.
    common::Result SetAt(uint16_t offset, char character);

    // Replaces the text; returns its length.
    int Format(const char* format, ...) __attribute__((format(printf, 2, 3)));

    // Blanks, tabs, CR and LF. Of a text that holds nothing else TrimLeft leaves all, TrimRight nothing.
    void TrimLeft();
    void TrimRight();
    static void TrimLeft(char* text);
    static void TrimRight(char* text);

 private:
    std::string text_;
};

}  // namespace transcoder
