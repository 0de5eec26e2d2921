// For tests: a piece of a picture's row, as one hexadecimal digit for the colour of each pixel.
#pragma once

#include "platform/screen/picture.h"

namespace terminal {

inline std::string PixelsAt(const platform::Picture& picture, platform::Point from, int count) {
    std::string digits;
    for (int i = 0; i < count; ++i) digits += "0123456789ABCDEF"[picture.GetPixel({from.x + i, from.y})];
    return digits;
}

}  // namespace terminal
