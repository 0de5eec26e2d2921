// The text type of the drivers: GBK bytes without a zero inside. Positions and counts are in bytes. Beside it
// stand helpers for callers outside, which fill a fixed buffer without overrunning it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "common/result.h"

namespace engine {

// The size is that of the whole buffer, and every result ends with a zero within it. With a null pointer or
// the size 0 nothing is written, and the result is null or -1.
char* SafeStrncpy(char* destination, const char* source, size_t size);
char* SafeStrncat(char* destination, const char* source, size_t size);
void SafeSnprintf(char* destination, size_t size, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
// The bytes written.
int SafeFormat(char* destination, int size, const char* format, ...) __attribute__((format(printf, 3, 4)));

class MString {
public:
    MString() = default;
    MString(const char* text) : text_(text ? text : "") {}
    MString(std::string_view text) : text_(text.substr(0, text.find('\0'))) {}
    MString(const std::string& text) : MString(std::string_view(text)) {}
    explicit MString(char character, uint32_t count = 1) : text_(character ? count : 0, character) {}
    explicit MString(int32_t number) : text_(std::to_string(number)) {}
    explicit MString(uint32_t number) : text_(std::to_string(number)) {}
    // With six decimals.
    explicit MString(double number);
    explicit MString(bool value) : text_(value ? "true" : "false") {}

    MString& operator+=(const MString& text);
    friend MString operator+(MString left, const MString& right) { return left += right; }

    // Byte by byte, as unsigned bytes, with case.
    auto operator<=>(const MString&) const = default;
    bool Equals(const char* text) const { return *this == text; }
    bool NotEquals(const char* text) const { return *this != text; }

    operator std::string_view() const { return text_; }
    const char* GetBuffer() const { return text_.c_str(); }
    int GetLength() const { return static_cast<int>(text_.size()); }
    bool IsEmpty() const { return text_.empty(); }
    void Empty() { text_.clear(); }

    // 0 beyond the end.
    char GetAt(uint32_t position) const { return position < text_.size() ? text_[position] : '\0'; }
    // A zero ends the text there; a character at its end makes it longer. 1, or kBadArgument beyond the end.
    common::Result SetAt(uint32_t position, char character);
    // Only ASCII letters change.
    void MakeUpper();
    void MakeLower();
    // Replaces the text.
    void Format(const char* format, ...) __attribute__((format(printf, 2, 3)));

    // Blanks are spaces, tabs, CR and LF.
    void TrimLeft();
    void TrimRight();
    static void TrimLeft(char* text);
    static void TrimRight(char* text);
    // Each run of blanks becomes one space; one at the start stays as its first character.
    MString CollapseSpaces() const;

    // Empty when the text doesn't hold so much. Left is empty for the whole text too.
    MString Mid(int32_t position, uint32_t count) const;
    MString Left(int32_t count) const { return count < GetLength() ? Mid(0, count) : MString(); }
    MString Right(int32_t count) const { return count < 0 ? MString() : Mid(GetLength() - count, count); }
    // The text in front of the first separator and the text behind it; empty without one.
    MString Before(const MString& separator) const;
    MString After(const MString& separator) const;
    // 1, or kNoMatch with the two left as they are. Either may be this text.
    common::Result Split(const MString& separator, MString& before, MString& after) const;
    // The position of the first occurrence that begins with a character, or kNoMatch.
    common::Result Find(const MString& text) const;

    // The number at the start by the C rules, 0 without one. Only "true", in any case, is true.
    int32_t ToLong() const { return StrToLong(GetBuffer()); }
    uint32_t ToULong() const { return StrToULong(GetBuffer()); }
    double ToDouble() const { return StrToDouble(GetBuffer()); }
    bool ToBool() const { return StrToBool(GetBuffer()); }
    static int32_t StrToLong(const char* text);
    static uint32_t StrToULong(const char* text);
    static double StrToDouble(const char* text);
    static bool StrToBool(const char* text);

    static MString FormatString(const char* format, ...) __attribute__((format(printf, 1, 2)));
    static constexpr auto& StrNCopy = SafeStrncpy;
    static constexpr auto& StrNCat = SafeStrncat;
    static constexpr auto& StrFormat = SafeSnprintf;

private:
    std::string text_;
};

}  // namespace engine
