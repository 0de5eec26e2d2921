#include "common/text_converter.h"

#include <cerrno>

namespace common {

namespace {

const iconv_t kNoConverter = reinterpret_cast<iconv_t>(-1);

}  // namespace

TextConverter::TextConverter(const char* from, const char* to) : converter_(iconv_open(to, from)) {}

TextConverter::~TextConverter() {
    if (converter_ != kNoConverter) iconv_close(converter_);
}

size_t TextConverter::Convert(std::string_view text, std::span<char> converted) {
    // The end of the text before may have left half a character.
    iconv(converter_, nullptr, nullptr, nullptr, nullptr);
    char* source = const_cast<char*>(text.data());
    char* target = converted.data();
    size_t sourceLeft = text.size();
    size_t targetLeft = converted.size();
    while (iconv(converter_, &source, &sourceLeft, &target, &targetLeft) == static_cast<size_t>(-1)) {
        if (errno == E2BIG || targetLeft == 0) break;
        *target++ = *source++;
        --targetLeft;
        if (--sourceLeft == 0) break;
    }
    return converted.size() - targetLeft;
}

}  // namespace common
