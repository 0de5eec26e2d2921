// The fixed-width texts of records.
#pragma once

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

using common::SetText;

}  // namespace terminal
