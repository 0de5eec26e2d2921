#include "terminal/info/number_field.h"

#include <cctype>
#include <utility>

#include "common/text.h"

namespace terminal {

void NumberField::Type(Key key, bool hasDecimals) {
    if (key == platform::kBackspace && !text_.empty()) text_.pop_back();
    const char character = platform::CharOf(key);
    const bool isPoint = character == '.' && hasDecimals && text_.find('.') == text_.npos;
    if ((std::isdigit(character) || isPoint) && text_.size() < length_) text_ += character;
}

std::optional<double> NumberField::Take() {
    if (text_.empty()) return {};
    return common::ParseDouble(std::exchange(text_, {}));
}

}  // namespace terminal
