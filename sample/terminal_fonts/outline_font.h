// A face of a scalable font, rendered in black and white. Failures are thrown as std::runtime_error.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <memory>
#include <string_view>

#include "sample/terminal_fonts/bitmap.h"

namespace sample {

class OutlineFont {
public:
    struct Rendered {
        Bitmap pixels{0, 0};
        // Of the pixels, from the pen on the base line, to the right and upwards.
        int left = 0;
        int top = 0;
        int advance = 0;
    };

    // The content of a font collection, which must outlive the font, and the number of one of its faces.
    OutlineFont(std::string_view collection, int face);

    // With an em of so many pixels. Empty for a character that the face lacks.
    Rendered Render(char32_t character, int emWidth, int emHeight) const;

private:
    std::unique_ptr<FT_LibraryRec_, decltype(&FT_Done_FreeType)> library_{nullptr, FT_Done_FreeType};
    // Ends with the library.
    FT_Face face_ = nullptr;
};

}  // namespace sample
