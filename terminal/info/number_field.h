// A number while the user types it over the one that stands there. Each page draws it in its own way.
#pragma once

#include <algorithm>
#include <optional>
#include <string>

#include "terminal/core/screen_context.h"

namespace terminal {

class NumberField {
public:
    explicit NumberField(size_t length) : length_(length) {}

    // Takes digits up to its length, one point where there can be decimals, and Backspace.
    void Type(Key key, bool hasDecimals);
    // Empty while the old number stands, and when Backspace took all of it.
    const std::string& Text() const { return text_; }
    // Whether the user has typed anything, if only Backspace.
    bool IsTouched() const { return isTouched_; }
    bool IsFull() const { return text_.size() == length_; }
    // The place of the next character; in a full field that of the last.
    size_t Cursor() const { return std::min(text_.size(), length_ - 1); }
    // What was typed, and empties the field. Nothing when that was nothing.
    std::optional<double> Take();

private:
    size_t length_;
    std::string text_;
    bool isTouched_ = false;
};

}  // namespace terminal
