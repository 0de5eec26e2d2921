#include "PublicLibrary/EngineLib/UnitCode/mstring.h"

#include <algorithm>
#include <cstdarg>
#include <cstdlib>
#include <cstring>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/text.h"

namespace engine {

namespace {

bool IsBlank(char character) { return common::kBlanks.find(character) != std::string_view::npos; }

// The text may lie in the buffer. Gives its bytes that found room.
int Put(std::string_view text, char* destination, size_t size) {
    text = common::Cut(text, size - 1);
    std::memmove(destination, text.data(), text.size());
    destination[text.size()] = '\0';
    return static_cast<int>(text.size());
}

}  // namespace

char* SafeStrncpy(char* destination, const char* source, size_t size) {
    if (!destination || !source || size == 0) return nullptr;
    Put({source, strnlen(source, size)}, destination, size);
    return destination;
}

char* SafeStrncat(char* destination, const char* source, size_t size) {
    if (!destination || !source || size == 0) return nullptr;
    const size_t length = strnlen(destination, size - 1);
    SafeStrncpy(destination + length, source, size - length);
    return destination;
}

void SafeSnprintf(char* destination, size_t size, const char* format, ...) {
    if (!destination || size == 0) return;
    va_list arguments;
    va_start(arguments, format);
    Put(common::FormatList(format, arguments), destination, size);
    va_end(arguments);
}

int SafeFormat(char* destination, int size, const char* format, ...) {
    if (!destination || size <= 0) return -1;
    va_list arguments;
    va_start(arguments, format);
    const int length = Put(common::FormatList(format, arguments), destination, static_cast<size_t>(size));
    va_end(arguments);
    return length;
}

MString::MString(double number) : text_(common::Format("%f", number)) {}

MString& MString::operator+=(const MString& text) {
    text_ += text.text_;
    return *this;
}

Result MString::SetAt(uint32_t position, char character) {
    if (position > text_.size()) return kBadArgument;
    if (character)
        text_.replace(position, 1, 1, character);
    else
        text_.resize(position);
    return kSuccess;
}

void MString::MakeUpper() { text_ = common::ToUpper(text_); }

void MString::MakeLower() { text_ = common::ToLower(text_); }

void MString::Format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    *this = common::FormatList(format, arguments);
    va_end(arguments);
}

MString MString::FormatString(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    MString text = common::FormatList(format, arguments);
    va_end(arguments);
    return text;
}

void MString::TrimLeft() { *this = common::TrimLeft(text_); }

void MString::TrimRight() { *this = common::TrimRight(text_); }

void MString::TrimLeft(char* text) { Put(common::TrimLeft(text), text, std::strlen(text) + 1); }

void MString::TrimRight(char* text) { text[common::TrimRight(text).size()] = '\0'; }

MString MString::CollapseSpaces() const {
    std::string collapsed = text_.substr(0, 1);
    for (size_t i = 1; i < text_.size(); ++i) {
        if (!IsBlank(text_[i]))
            collapsed += text_[i];
        else if (!IsBlank(text_[i - 1]))
            collapsed += ' ';
    }
    return collapsed;
}

MString MString::Mid(int32_t position, uint32_t count) const {
    if (position < 0 || int64_t{position} + count > GetLength()) return {};
    return text_.substr(position, count);
}

MString MString::Before(const MString& separator) const {
    MString before, after;
    Split(separator, before, after);
    return before;
}

MString MString::After(const MString& separator) const {
    MString before, after;
    Split(separator, before, after);
    return after;
}

Result MString::Split(const MString& separator, MString& before, MString& after) const {
    const Result position = Find(separator);
    if (Failed(position)) return position;
    const MString rest = text_.substr(position + separator.text_.size());
    before = text_.substr(0, position);
    after = rest;
    return kSuccess;
}

Result MString::Find(const MString& text) const {
    std::string_view rest = text_;
    for (; !rest.starts_with(text.text_); rest.remove_prefix(common::CharLength(rest)))
        if (rest.empty()) return kNoMatch;
    return static_cast<Result>(text_.size() - rest.size());
}

int32_t MString::StrToLong(const char* text) { return common::ParseInt(text); }

uint32_t MString::StrToULong(const char* text) {
    const int64_t number = std::strtoll(text, nullptr, 10);
    // A negative one counts down from 2^32.
    return number < -int64_t{UINT32_MAX} ? UINT32_MAX
                                         : static_cast<uint32_t>(std::min<int64_t>(number, UINT32_MAX));
}

double MString::StrToDouble(const char* text) { return common::ParseDouble(text); }

bool MString::StrToBool(const char* text) { return common::EqualNoCase(text, "true"); }

}  // namespace engine
