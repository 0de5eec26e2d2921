// A number while the user types it over the one that stands there. Each page draws it in its own way.
#pragma once

#include <optional>
#include <string>

#include "terminal/core/screen_context.h"

namespace terminal {

class NumberField {
public:
    explicit NumberField(size_t length) : length_(length) {}

    // Takes digits up to its length, one point where there can be decimals, and Backspace.
    void Type(Key key, bool hasDecimals);
    // Empty while the old number stands.
    const std::string& Text() const { return text_; }
    // What was typed, and empties the field. Nothing when that was nothing.
    std::optional<double> Take();

private:
    size_t length_;
    std::string text_;
};

}  // namespace terminal
