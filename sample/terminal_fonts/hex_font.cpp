#include "sample/terminal_fonts/hex_font.h"

#include <charconv>
#include <vector>

namespace sample {
namespace {

uint32_t ParseHex(std::string_view digits) {
    uint32_t value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    return value;
}

}  // namespace

HexFont::HexFont(std::string_view text) {
    for (size_t colon; (colon = text.find(':')) != text.npos;) {
        const size_t end = std::min(text.find('\n', colon), text.size() - 1);
        digits_[ParseHex(text.substr(0, colon))] = text.substr(colon + 1, end - colon);
        text.remove_prefix(end + 1);
    }
}

Bitmap HexFont::GlyphOf(char32_t character) const {
    const auto found = digits_.find(character);
    if (found == digits_.end()) return Bitmap(8, kHeight);
    const int rowBytes = static_cast<int>(found->second.size()) / 2 / kHeight;
    std::vector<uint8_t> rows(rowBytes * kHeight);
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = static_cast<uint8_t>(ParseHex(found->second.substr(2 * i, 2)));
    return Bitmap(8 * rowBytes, rowBytes, rows);
}

}  // namespace sample
