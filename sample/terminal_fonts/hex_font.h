// A font of 16 rows in Unifont's text form: a line for each glyph, with its code point, a colon and its rows
// of 8 or 16 pixels, all in hexadecimal digits.
#pragma once

#include <string_view>
#include <unordered_map>

#include "sample/terminal_fonts/bitmap.h"

namespace sample {

class HexFont {
public:
    static constexpr int kHeight = 16;

    // The text must outlive the font.
    explicit HexFont(std::string_view text);

    // Blank for a character that the font lacks.
    Bitmap GlyphOf(char32_t character) const;

private:
    std::unordered_map<char32_t, std::string_view> digits_;
};

}  // namespace sample
