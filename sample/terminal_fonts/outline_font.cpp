#include "sample/terminal_fonts/outline_font.h"

#include <stdexcept>

#include "common/text.h"

namespace sample {
namespace {

void Check(FT_Error error) {
    if (error != 0) throw std::runtime_error(common::Format("FreeType's error %d", error));
}

}  // namespace

OutlineFont::OutlineFont(std::string_view collection, int face) {
    FT_Library library = nullptr;
    Check(FT_Init_FreeType(&library));
    library_.reset(library);
    Check(FT_New_Memory_Face(library, common::BytesOf(collection).data(), std::ssize(collection), face,
                             &face_));
}

OutlineFont::Rendered OutlineFont::Render(char32_t character, int emWidth, int emHeight) const {
    const FT_UInt number = FT_Get_Char_Index(face_, character);
    if (number == 0) return {};
    const FT_Size_Metrics& size = face_->size->metrics;
    if (size.x_ppem != emWidth || size.y_ppem != emHeight)
        Check(FT_Set_Pixel_Sizes(face_, emWidth, emHeight));
    // FreeType's own hints give all stems the same width.
    Check(FT_Load_Glyph(face_, number,
                        FT_LOAD_RENDER | FT_LOAD_TARGET_MONO | FT_LOAD_NO_BITMAP | FT_LOAD_FORCE_AUTOHINT));

    const FT_GlyphSlot glyph = face_->glyph;
    const FT_Bitmap& bitmap = glyph->bitmap;
    const common::Bytes rows = common::BytesOf(bitmap.buffer, bitmap.rows * bitmap.pitch);
    return {Bitmap(static_cast<int>(bitmap.width), bitmap.pitch, rows), glyph->bitmap_left, glyph->bitmap_top,
            static_cast<int>(glyph->advance.x / 64)};
}

}  // namespace sample
