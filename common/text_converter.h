// Converts texts from one encoding to another, many of them without allocating. Used by one thread at a time.
#pragma once

#include <iconv.h>

#include <span>
#include <string_view>

namespace common {

// With the characters that GBK lacks.
constexpr char kGbkEncoding[] = "GB18030";
constexpr char kUtf8Encoding[] = "UTF-8";

class TextConverter {
public:
    TextConverter(const char* from, const char* to);
    TextConverter(const TextConverter&) = delete;
    TextConverter& operator=(const TextConverter&) = delete;
    ~TextConverter();

    // The bytes written: whole characters, as many as the buffer holds. Bytes that are no text stay as they
    // are.
    size_t Convert(std::string_view text, std::span<char> converted);

private:
    const iconv_t converter_;
};

}  // namespace common
