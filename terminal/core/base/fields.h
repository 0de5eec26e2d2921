// The fixed-width texts of records.
#pragma once

#include <algorithm>
#include <string_view>

#include "common/text.h"

namespace terminal {

// Up to its first zero.
template <size_t kWidth>
std::string_view TextIn(const char (&field)[kWidth]) {
    return common::FieldText({field, kWidth});
}

// Without the blanks that fill it up.
template <size_t kWidth>
std::string_view CodeIn(const char (&field)[kWidth]) {
    return common::TrimRight(TextIn(field));
}

// Cut to the width, or filled up with zeros.
template <size_t kWidth>
void SetText(char (&field)[kWidth], std::string_view text) {
    std::fill(std::copy_n(text.begin(), std::min(text.size(), kWidth), field), field + kWidth, '\0');
}

}  // namespace terminal
