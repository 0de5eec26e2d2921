#include "terminal/info/settings/number_rows.h"

#include <cctype>

namespace terminal {

void NumberRows::Load(std::vector<SettingNumber> numbers) {
    numbers_ = std::move(numbers);
    if (!numbers_.empty()) MoveTo(0);
}

void NumberRows::Type(Key key) {
    if (typed_.IsFull() && std::isdigit(platform::CharOf(key))) typed_.Type(platform::kBackspace, false);
    typed_.Type(key, false);
}

void NumberRows::Take() {
    if (typed_.IsTouched()) Value(current_) = static_cast<int>(typed_.Take().value_or(0));
}

void NumberRows::MoveTo(int row) {
    current_ = row;
    typed_ = NumberField(numbers_.at(row).digits);
}

bool NumberRows::Keeps(Key key, const std::function<bool(int row)>& isAllowed) {
    if (key == platform::kEsc) {
        const bool wasTouched = typed_.IsTouched();
        MoveTo(current_);
        return wasTouched;
    }
    Take();
    for (int row = 0; row < Count(); ++row) {
        if (isAllowed(row)) continue;
        MoveTo(row);
        return true;
    }
    return false;
}

void NumberRows::DrawNumber(Painter& paint, Point at, int row) const {
    const bool isCurrent = row == current_;
    std::string text = isCurrent && typed_.IsTouched() ? typed_.Text() : std::to_string(numbers_[row].value);
    paint.DrawFontText(at, text, font_, Colour::kCaption);
    if (!isCurrent) return;
    const size_t cursor = typed_.Cursor();
    text.resize(std::max(text.size(), cursor + 1), ' ');
    at.x += CellWidth(font_) * static_cast<int>(cursor);
    paint.DrawFontText(at, text.substr(cursor, 1), font_, Colour::kBackground, Colour::kCaption);
}

}  // namespace terminal
