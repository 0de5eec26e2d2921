#include "transcoder/base/mstring.h"

#include <cstdarg>
#include <cstring>

#include "common/text.h"
#include "transcoder/base/error_code.h"

namespace transcoder {

MString::MString(char character, uint16_t count) : text_(character ? count : 0, character) {}

MString::MString(int32_t number) : text_(std::to_string(number)) {}

MString& MString::operator+=(const MString& text) {
    text_ += text.text_;
    return *this;
}

void MString::MakeUpper() { text_ = common::ToUpper(text_); }

void MString::MakeLower() { text_ = common::ToLower(text_); }

Result MString::Find(const MString& text) const {
    const size_t position = text_.find(text.text_);
    return position == std::string::npos ? kSubstringNotFound : static_cast<Result>(position);
}

char MString::GetAt(uint16_t offset) const { return offset < text_.size() ? text_[offset] : '\0'; }

Result MString::SetAt(uint16_t offset, char character) {
    if (offset >= text_.size()) return kBadOffset;
    if (character)
        text_[offset] = character;
    else
        text_.resize(offset);
    return common::kSuccess;
}

int MString::Format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    *this = MString(common::FormatList(format, arguments));
    va_end(arguments);
    return GetLength();
}

void MString::TrimLeft() {
    const std::string_view trimmed = common::TrimLeft(text_);
    if (!trimmed.empty()) text_.erase(0, text_.size() - trimmed.size());
}

void MString::TrimRight() { text_.resize(common::TrimRight(text_).size()); }

void MString::TrimLeft(char* text) {
    const std::string_view trimmed = common::TrimLeft(text);
    if (!trimmed.empty()) std::memmove(text, trimmed.data(), trimmed.size() + 1);
}

void MString::TrimRight(char* text) { text[common::TrimRight(text).size()] = '\0'; }

}  // namespace transcoder
