// The terminal's picture: 640 x 480 palette numbers, origin top left. Everything is clipped at its edges, so
// no caller needs to test a position.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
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

    // For corners in order: left before right, top before bottom.
    constexpr int Width() const { return right - left + 1; }
    constexpr int Height() const { return bottom - top + 1; }
    constexpr bool Holds(Point at) const {
        return at.x >= left && at.x <= right && at.y >= top && at.y <= bottom;
    }
};
constexpr Rect kWholePicture{0, 0, kPictureWidth - 1, kPictureHeight - 1};

// The part of the area that lies on the picture, with its corners in order.
std::optional<Rect> Clip(Rect area);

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

// One part of a palette entry as a byte, from 0 to 255.
constexpr uint8_t Brightness(uint8_t part) { return static_cast<uint8_t>((part & 63) * 255 / 63); }

enum class LineStyle { kSolid, kDotted, kDashed };
enum class WriteMode { kCopy, kXor };

// Rows from the top in whole bytes, the highest bit leftmost; a set bit is painted.
struct Glyph {
    common::Bytes rows;
    int width = 0;
    int height = 0;
    // What a reader of the picture takes it for, in GBK; empty for what is no text. A run of small digits
    // (80h to 89h) reads as a point and ordinary digits.
    std::string_view text;

    constexpr int RowBytes() const { return (width + 7) / 8; }
    bool IsPainted(Point at, bool halfToned) const {
        return (rows[at.y * RowBytes() + at.x / 8] & 0x80 >> at.x % 8) && !(halfToned && (at.x + at.y) % 2);
    }
};

// A part of the picture as it was.
struct SavedBlock {
    Rect place;
    std::vector<uint8_t> pixels;
    // The columns and rows of the area that lay left of the picture and above it.
    Point cutOff{};
};

// Characters of one size and colour that stand side by side.
struct ShownText {
    Point at;
    int height = 0;
    int colour = 0;
    std::string text;
    int width = 0;
};

class PictureReader;

class Picture {
public:
    Picture();

    void Fill(Rect area, int colour);
    void Outline(Rect area, int colour);
    // With both ends, and the same pixels in either direction.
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
    // With the top left corner of the saved area there.
    void Restore(const SavedBlock& block, Point at);

    const Palette& GetPalette() const;
    void SetPalette(const Palette& palette);

    // The same part of another picture, whose texts can then be read here too.
    void Copy(const Picture& from, Rect area);

    // For whoever shows the picture: a row that lies on it, and what changed since the last question.
    std::span<const uint8_t, kPictureWidth> Row(int y) const;
    std::optional<Rect> TakeChanged();

    // For scripts and tests. From now on the picture notes its glyphs, so that it can be read.
    void MakeReadable();
    // The texts that stand on it now, from the top and then from the left: what was painted over is gone,
    // what a restored block brought back is there. Blanks inside a text are kept, those around it are not.
    // A character belongs to the area in which its middle lies.
    std::vector<ShownText> ReadTexts(Rect area = kWholePicture) const;
    // The texts of the area as lines; those of one line are set apart by one blank, unless they touch.
    std::string ReadText(Rect area = kWholePicture) const;

private:
    uint8_t* PixelAt(int x, int y) { return &pixels_[y * kPictureWidth + x]; }
    void NoteChange(Rect area);

    std::vector<uint8_t> pixels_;
    Palette palette_;
    std::optional<Rect> changed_ = kWholePicture;
    // Copies of the picture can share it: it only knows what to look for, and their pixels decide.
    std::shared_ptr<PictureReader> reader_;
};

}  // namespace platform
