// The terminal's picture: 640 x 480 palette numbers, origin top left. Everything is clipped at its edges, so
// no caller needs to test a position.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"

namespace platform {

constexpr int kPictureWidth = 640;
constexpr int kPictureHeight = 480;

struct Point {
    int x = 0;
    int y = 0;
    bool operator==(const Point&) const = default;
};

// With both corners, which may be given in any order.
struct Rect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    bool operator==(const Rect&) const = default;
};
constexpr Rect kWholePicture{0, 0, kPictureWidth - 1, kPictureHeight - 1};

// The palette at the start. Of any other number the low four bits count.
enum PaletteColour : int {
    kBlack,
    kBlue,
    kGreen,
    kCyan,
    kRed,
    kMagenta,
    kBrown,
    kLightGrey,
    kDarkGrey,
    kLightBlue,
    kLightGreen,
    kLightCyan,
    kLightRed,
    kLightMagenta,
    kYellow,
    kWhite,
};

// Each from 0 to 63.
struct PaletteEntry {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    bool operator==(const PaletteEntry&) const = default;
};
using Palette = std::array<PaletteEntry, 16>;

enum class LineStyle { kSolid, kDotted, kDashed };
enum class WriteMode { kCopy, kXor };

// Rows from the top in whole bytes, the highest bit leftmost; a set bit is painted.
struct Glyph {
    common::Bytes rows;
    int width = 0;
    int height = 0;
    // What a reader of the picture takes it for, in GBK.
    std::string_view text;
};

// A part of the picture as it was.
struct SavedBlock {
    Rect place;
    std::vector<uint8_t> pixels;
};

// Characters of one size and colour that stand side by side.
struct ShownText {
    Point at;
    int height = 0;
    int colour = 0;
    std::string text;
};

class Picture {
public:
    Picture();

    void Fill(Rect area, int colour);
    void Outline(Rect area, int colour);
    // With both ends.
    void Line(Point from, Point to, int colour, LineStyle style = LineStyle::kSolid,
              WriteMode mode = WriteMode::kCopy);
    void Circle(Point centre, int radius, int colour, WriteMode mode = WriteMode::kCopy);
    void PutPixel(Point at, int colour, WriteMode mode = WriteMode::kCopy);
    // 0 outside.
    int GetPixel(Point at) const;
    // Half-toned, only every other pixel is painted, as on a chessboard that begins with the first.
    void Stamp(Point at, const Glyph& glyph, int colour, bool halfToned = false);

    SavedBlock Save(Rect area) const;
    void Restore(const SavedBlock& block);
    void Restore(const SavedBlock& block, Point at);

    const Palette& GetPalette() const;
    void SetPalette(const Palette& palette);

    // For scripts and tests. From now on the picture notes its glyphs, so that it can be read.
    void MakeReadable();
    // The texts that stand on it now, from the top and then from the left: what was painted over is gone,
    // what a restored block brought back is there. Blanks inside a text are kept, those around it are not.
    std::vector<ShownText> ReadTexts(Rect area = kWholePicture) const;
    // The same as lines; texts of one line are set apart by one blank.
    std::string ReadText(Rect area = kWholePicture) const;
};

}  // namespace platform
