#include "terminal/charts/chart/value_row.h"

#include "terminal/core/draw/number_text.h"

namespace terminal {
namespace {

constexpr Font kFont = Font::k8;

std::string TextOf(double value, int decimals, int most) {
    std::string text = RoundedText(value, decimals);
    if (std::ssize(text) <= most) return text;
    text = DecimalText(value, most, {.names = UnitNames::kLatin});
    return text.substr(text.find_first_not_of(' '));
}

// Each value in at most so many cells.
std::vector<std::string> TextsOf(const std::vector<ToldValue>& values, int decimals, int most) {
    std::vector<std::string> texts;
    for (const ToldValue& told : values)
        texts.push_back(told.value ? told.name + " " + TextOf(*told.value, decimals, most) : told.name);
    return texts;
}

// With a blank behind each.
int WidthOf(const std::vector<std::string>& texts) {
    size_t cells = 0;
    for (const std::string& text : texts) cells += text.size() + 1;
    return static_cast<int>(cells) * CellWidth(kFont);
}

}  // namespace

void DrawValueRow(Painter& paint, Point at, int right, const std::vector<ToldValue>& values, int decimals) {
    constexpr int kLeast = 5;
    int most = (right - at.x) / CellWidth(kFont);
    std::vector<std::string> texts = TextsOf(values, decimals, most);
    while (decimals > 0 && at.x + WidthOf(texts) > right) texts = TextsOf(values, --decimals, most);
    while (most > kLeast && at.x + WidthOf(texts) - CellWidth(kFont) > right)
        texts = TextsOf(values, decimals, --most);
    for (size_t i = 0; i < texts.size(); ++i) {
        const int cells = std::max((right - at.x) / CellWidth(kFont), 0);
        at.x = paint.DrawFontText(at, CutDrawn(texts[i], cells), kFont, values[i].ink) + CellWidth(kFont);
    }
}

}  // namespace terminal
