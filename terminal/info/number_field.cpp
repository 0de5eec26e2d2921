#include "terminal/info/number_field.h"

#include <cctype>
#include <utility>

#include "common/text.h"

namespace terminal {

void NumberField::Type(Key key, bool hasDecimals) {
    if (key == platform::kBackspace && !text_.empty()) text_.pop_back();
    const char character = platform::CharOf(key);
    const bool isPoint = character == '.' && hasDecimals && text_.find('.') == text_.npos;
    const bool isTaken = std::isdigit(character) || isPoint;
    if (isTaken && text_.size() < length_) text_ += character;
    isTouched_ |= isTaken || key == platform::kBackspace;
}

std::optional<double> NumberField::Take() {
    isTouched_ = false;
    if (text_.empty()) return {};
    return common::ParseDouble(std::exchange(text_, {}));
}

}  // namespace terminal
