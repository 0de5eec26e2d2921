// For the tests of this folder: a font of a few characters, 8 x 16 pixels.
#pragma once

#include <map>

#include "platform/screen/picture.h"

namespace platform {

// The blank and "138-.|" have their own shapes; any other byte gets a frame around the bits of its code.
inline std::array<uint8_t, 16> TestRows(char character) {
    static const std::map<char, std::array<uint8_t, 16>> kShapes = {
        {' ', {}},
        {'1', {0, 0, 0, 0, 0x08, 0x18, 0x28, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x3E}},
        {'3', {0, 0, 0, 0, 0x3C, 0x42, 0x02, 0x02, 0x3C, 0x02, 0x02, 0x02, 0x42, 0x3C}},
        {'8', {0, 0, 0, 0, 0x3C, 0x42, 0x42, 0x42, 0x3C, 0x42, 0x42, 0x42, 0x42, 0x3C}},
        {'-', {0, 0, 0, 0, 0, 0, 0, 0, 0, 0x3C}},
        {'.', {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x18, 0x18}},
        {'|', {0, 0, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8}}};
    if (kShapes.contains(character)) return kShapes.at(character);
    const auto code = static_cast<uint8_t>(character);
    return {0, 0, 0x7E, 0x42, 0x42, code, 0x42, code, 0x42, code, 0x42, 0x42, 0x42, 0x7E};
}

inline void DrawTestText(Picture& picture, Point at, std::string_view text, int colour = kWhite,
                         int spacing = 0, bool halfToned = false) {
    for (const char& character : text) {
        picture.Stamp(at, {TestRows(character), 8, 16, {&character, 1}}, colour, halfToned);
        at.x += 8 + spacing;
    }
}

}  // namespace platform
