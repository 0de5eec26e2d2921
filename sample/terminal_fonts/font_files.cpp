/*
 * Makes the terminal's font files and its logo from a pixel font and an outline font. The Make
 * functions at the end choose a cell and pass a GlyphMaker to MakeAscii or MakeChinese, which call
 * it for one character after another and join the rows of the glyphs into a file. A glyph's place
 * in the file is its number, so blanks are written out too. The logo is drawn as one picture and
 * then packed into runs.
 */
#include "sample/terminal_fonts/font_files.h"

#include <algorithm>
#include <array>
#include <functional>

#include "common/datatree/font_files.h"
#include "common/text.h"

namespace sample {
namespace {

// The cell of a single byte. Capitals and digits stand from the top row to the one before the base line, and
// so do the marks: panels set their lines closer than the cells are high.
struct Cell {
    int width;
    int height;
    int top;
    // The first row below capitals and digits, so baseLine - top is their height: 7, 10 and 17
    // rows in the three cells.
    int baseLine;
};
constexpr Cell kCell8{8, 8, 0, 7};
constexpr Cell kCell16{8, 16, 4, 14};
constexpr Cell kCell24{12, 24, 3, 20};
// In pixels, for the cells of 24: it leaves a gap between neighbours.
constexpr int kEm = 23;

using GlyphMaker = std::function<Bitmap(char32_t)>;

Bitmap InCell(Cell cell, const Bitmap& pixels, int top) {
    Bitmap glyph(cell.width, cell.height);
    glyph.Paste(pixels, 0, top);
    return glyph;
}

Bitmap UpsideDown(const Bitmap& picture) {
    Bitmap turned(picture.Width(), picture.Height());
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            if (picture.Get(x, y)) turned.Set(x, picture.Height() - 1 - y);
    return turned;
}

// As high as a digit and mirrored at the middle column; each row reaches so many pixels to both sides of it.
Bitmap MarkShape(Cell cell, const std::function<int(int row)>& reach) {
    // A width of 8 gives column 3, so the widest mark fills columns 0 to 6 and leaves the last one
    // clear as a gap.
    const int middle = cell.width / 2 - 1;
    Bitmap shape(cell.width, cell.baseLine - cell.top);
    for (int y = 0; y < shape.Height(); ++y) shape.SetRun(middle - reach(y), middle + reach(y), y);
    return shape;
}

void AddMarks(Cell cell, std::vector<Bitmap>& glyphs) {
    const int widest = cell.width / 2 - 1;
    const int rows = cell.baseLine - cell.top;
    // The head widens by a pixel to each side per row, and the shaft follows. Its reach of width /
    // 12 makes it one pixel wide in a cell of 8 and three in one of 12.
    const Bitmap arrow = MarkShape(cell, [=](int y) { return y <= widest ? y : cell.width / 12; });
    // Multiplying by widest + 1 lets the last row reach the full width: with 10 rows and widest 3,
    // row 9 gives 9 * 4 / 10 = 3.
    const Bitmap triangle = MarkShape(cell, [=](int y) { return y * (widest + 1) / rows; });
    // Far from the middle the reach is negative, and SetRun then draws nothing. With 10 rows and
    // widest 3, rows 2 to 8 have pixels.
    const Bitmap diamond = MarkShape(cell, [=](int y) { return widest - std::abs(y - rows / 2); });
    glyphs[common::kLevelMark] = InCell(cell, diamond, cell.top);
    glyphs[common::kUpMark] = InCell(cell, arrow, cell.top);
    glyphs[common::kDownMark] = InCell(cell, UpsideDown(arrow), cell.top);
    glyphs[common::kRiseArrow] = InCell(cell, triangle, cell.top);
    glyphs[common::kFallArrow] = InCell(cell, UpsideDown(triangle), cell.top);
}

std::string MakeAscii(Cell cell, const GlyphMaker& character, const GlyphMaker& smallDigit) {
    // Codes that get no glyph below stay blank but keep their place, so that the index of a glyph
    // remains its code.
    std::vector<Bitmap> glyphs(common::kSingleGlyphCount, Bitmap(cell.width, cell.height));
    for (char code = '!'; code <= '~'; ++code) glyphs[code] = character(code);
    for (char digit = '0'; digit <= '9'; ++digit) glyphs[common::SmallDigit(digit)] = smallDigit(digit);
    AddMarks(cell, glyphs);
    std::string file;
    for (const Bitmap& glyph : glyphs) file += glyph.Rows();
    return file;
}

// The font's subscript, on the base line.
Bitmap SmallHexDigit(const HexFont& font, char32_t digit, Cell cell, int height) {
    // Subscripts follow each other in Unicode as digits do, so '3' gives U+2083.
    const Bitmap ink = font.GlyphOf(U'₀' + (digit - '0')).Squeezed(height);
    return InCell(cell, ink, cell.baseLine - ink.Height());
}

// Capitals keep seven rows, small letters five, and what hangs below the line one.
Bitmap HalfHigh(const Bitmap& glyph) {
    // Maps the 16 rows of the font to the 8 of the cell. Ink in rows 4 to 13 gets rows 0 to 6, and
    // ink in rows 6 to 13 gets rows 2 to 6. The numbers rise by at most one a row, so the ink is
    // never lower than its new place and Squeezed is enough.
    constexpr std::array<int, HexFont::kHeight> kRowOf{0, 0, 0, 0, 0, 1, 2, 2, 3, 3, 4, 4, 5, 6, 7, 7};
    // A blank glyph has no last ink row, and the index InkEnd() - 1 would be -1.
    if (glyph.InkEnd() == 0) return Bitmap(kCell8.width, kCell8.height);
    const int top = kRowOf[glyph.InkTop()];
    const int end = kRowOf[glyph.InkEnd() - 1] + 1;
    return InCell(kCell8, glyph.Squeezed(end - top), top);
}

// Its advance is centred in the cell; what would stand out is moved in.
Bitmap InCell(Cell cell, const OutlineFont::Rendered& rendered) {
    const Bitmap& pixels = rendered.pixels;
    const int left = (cell.width - rendered.advance) / 2 + rendered.left;
    const int top = cell.baseLine - rendered.top;
    Bitmap glyph(cell.width, cell.height);
    // The lower bound is applied last, so a picture larger than the cell starts at 0 and is cut at
    // the right or the bottom.
    glyph.Paste(pixels, std::max(0, std::min(left, cell.width - pixels.Width())),
                std::max(0, std::min(top, cell.height - pixels.Height())));
    return glyph;
}

char32_t CodePointOf(int glyphNumber) {
    // The number counts through rows of kChineseRowLength characters: the quotient gives the first
    // byte and the remainder the second.
    const std::string gbk{
        static_cast<char>(common::kFirstChineseByte + glyphNumber / common::kChineseRowLength),
        static_cast<char>(common::kFirstChineseByte + glyphNumber % common::kChineseRowLength)};
    const std::string utf8 = common::ToUtf8(gbk);
    // Strips the length bits of the first UTF-8 byte, then adds six bits for each further one. E4
    // BD A0 gives 4, then 0x13D, then 0x4F60. This holds for characters of two bytes or more.
    char32_t point = utf8[0] & 0x7F >> utf8.size();
    for (const char next : utf8.substr(1)) point = point << 6 | (next & 0x3F);
    return point;
}

// The places that GB2312 leaves free are private characters, and blank.
std::string MakeChinese(int size, const GlyphMaker& character) {
    std::string file;
    for (int number = 0; number < common::kChineseGlyphCount; ++number) {
        const char32_t point = CodePointOf(number);
        // The private range ends before 0xF900. Its characters are not asked of the font, but
        // still take up a full glyph.
        const bool isPrivate = point >= 0xE000 && point < 0xF900;
        file += (isPrivate ? Bitmap(size, size) : character(point)).Rows();
    }
    return file;
}

// The lines of tables must meet those of their neighbours, also where the font has them narrow.
Bitmap WithWholeLines(char32_t point, Bitmap glyph, int margin) {
    if (point < U'─' || point > U'╋') return glyph;
    const int last = glyph.Width() - 1;
    for (int y = 0; y < glyph.Height(); ++y) {
        // Only rows that have a pixel at the edge of the narrow glyph are drawn on to the edge of
        // the cell. With a margin of 4 in 16 columns, these are columns 0 to 4 and 11 to 15.
        if (glyph.Get(margin, y)) glyph.SetRun(0, margin, y);
        if (glyph.Get(last - margin, y)) glyph.SetRun(last - margin, last, y);
    }
    return glyph;
}

// The font has full-width letters, digits and marks only as its half-width ones with every pixel doubled.
char32_t HalfWide(char32_t point) { return point >= U'！' && point <= U'｝' ? point - U'！' + U'!' : point; }

std::string LogoRuns(const Bitmap& picture) {
    constexpr int kLongestRun = 255;
    std::string runs;
    // Blank rows above the ink are written out, as they place the picture, while those below it
    // are left out.
    for (int y = 0; y < picture.InkEnd(); ++y) {
        for (int x = 0, length = 0; x < picture.Width(); x += length) {
            const bool isSet = picture.Get(x, y);
            // A length has to fit in one byte, so a longer run is split: a blank row of 516 pixels
            // becomes skips of 255, 255 and 6.
            const int most = std::min(kLongestRun, picture.Width() - x);
            for (length = 1; length < most && picture.Get(x + length, y) == isSet;) ++length;
            runs += isSet ? common::kLogoDraw : common::kLogoSkip;
            runs += static_cast<char>(length);
        }
        runs += common::kLogoNextRow;
    }
    return runs;
}

}  // namespace

std::string MakeAscii8(const HexFont& font) {
    return MakeAscii(
        kCell8, [&](char32_t code) { return HalfHigh(font.GlyphOf(code)); },
        [&](char32_t digit) { return SmallHexDigit(font, digit, kCell8, 5); });
}

std::string MakeAscii16(const HexFont& font) {
    return MakeAscii(
        kCell16, [&](char32_t code) { return InCell(kCell16, font.GlyphOf(code), 0); },
        [&](char32_t digit) { return SmallHexDigit(font, digit, kCell16, 7); });
}

std::string MakeAscii24(const OutlineFont& monospaced) {
    // An outline can be rendered at any size, so the small digits are ordinary ones drawn smaller,
    // not squeezed subscripts.
    constexpr int kSmallEmWidth = 20;
    constexpr int kSmallEmHeight = 16;
    return MakeAscii(
        kCell24, [&](char32_t code) { return InCell(kCell24, monospaced.Render(code, kEm, kCell24.height)); },
        [&](char32_t digit) {
            return InCell(kCell24, monospaced.Render(digit, kSmallEmWidth, kSmallEmHeight));
        });
}

std::string MakeChinese16(const HexFont& font) {
    constexpr int kSize = HexFont::kHeight;
    return MakeChinese(kSize, [&](char32_t point) {
        const Bitmap pixels = font.GlyphOf(HalfWide(point));
        // A glyph 8 pixels wide is centred with a margin of 4. One of the full 16 has none, and
        // WithWholeLines then changes nothing.
        const int margin = (kSize - pixels.Width()) / 2;
        Bitmap glyph(kSize, kSize);
        glyph.Paste(pixels, margin, 0);
        return WithWholeLines(point, glyph, margin);
    });
}

std::string MakeChinese24(const OutlineFont& font) {
    constexpr int kSize = kCell24.height;
    // Keeps the base line of the single-byte cell, so that Chinese and Latin text stand on the
    // same line.
    constexpr Cell kDoubleCell{kSize, kSize, kCell24.top, kCell24.baseLine};
    return MakeChinese(kSize, [&](char32_t point) {
        // The em of 23 leaves a gap in a cell of 24, so lines are drawn on from one pixel inside
        // the edge.
        return WithWholeLines(point, InCell(kDoubleCell, font.Render(point, kEm, kEm)), 1);
    });
}

std::string MakeLogo(const OutlineFont& font) {
    constexpr int kWidth = 516;
    constexpr int kHeight = 190;
    constexpr int kBaseLine = 150;
    constexpr int kEmWidth = 128;
    constexpr int kEmHeight = 170;
    constexpr int kBolder = 5;

    // The word is drawn from the left edge first, because its width is known only when the last
    // letter has been placed.
    Bitmap word(kWidth, kHeight);
    int pen = 0;
    for (const char letter : std::string_view("Zelvorin")) {
        const OutlineFont::Rendered rendered = font.Render(letter, kEmWidth, kEmHeight);
        // Six copies, each a pixel further right, make the strokes 5 pixels thicker; the pen moves
        // on by as much, so that the letters keep their distance.
        for (int shift = 0; shift <= kBolder; ++shift)
            word.Paste(rendered.pixels, pen + rendered.left + shift, kBaseLine - rendered.top);
        pen += rendered.advance + kBolder;
    }
    Bitmap logo(kWidth, kHeight);
    // A word 400 pixels long moves right by (516 - 400) / 2 = 58.
    logo.Paste(word, (kWidth - pen) / 2, 0);
    return LogoRuns(logo);
}

}  // namespace sample
