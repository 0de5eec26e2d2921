#include "platform/screen/picture.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

#include "platform/screen/picture_reader.h"

namespace platform {
namespace {

constexpr Palette kStartPalette = {{{0, 0, 0},
                                    {0, 0, 42},
                                    {0, 42, 0},
                                    {0, 42, 42},
                                    {42, 0, 0},
                                    {42, 0, 42},
                                    {42, 21, 0},
                                    {42, 42, 42},
                                    {21, 21, 21},
                                    {21, 21, 63},
                                    {21, 63, 21},
                                    {21, 63, 63},
                                    {63, 21, 21},
                                    {63, 21, 63},
                                    {63, 63, 21},
                                    {63, 63, 63}}};

// By LineStyle; the highest bit is the first pixel.
constexpr uint16_t kLinePatterns[] = {0xFFFF, 0xCCCC, 0xF8F8};

uint8_t PaletteNumber(int colour) { return colour & 0xF; }

// A coordinate that is too large for an int is as well off the picture at an int's limit.
int Limited(int64_t coordinate) {
    return static_cast<int>(std::clamp<int64_t>(coordinate, INT_MIN, INT_MAX));
}

std::optional<Rect> ClipSized(Point at, int width, int height) {
    if (width <= 0 || height <= 0) return std::nullopt;
    return Clip({at.x, at.y, Limited(int64_t{at.x} + width - 1), Limited(int64_t{at.y} + height - 1)});
}

Point Mirrored(Point at, bool mirror) { return mirror ? Point{at.y, at.x} : at; }

}  // namespace

std::optional<Rect> Clip(Rect area) {
    const auto [left, right] = std::minmax(area.left, area.right);
    const auto [top, bottom] = std::minmax(area.top, area.bottom);
    if (right < 0 || bottom < 0 || left >= kPictureWidth || top >= kPictureHeight) return std::nullopt;
    return Rect{std::max(left, 0), std::max(top, 0), std::min(right, kWholePicture.right),
                std::min(bottom, kWholePicture.bottom)};
}

Picture::Picture() : pixels_(kPictureWidth * kPictureHeight), palette_(kStartPalette) {}

void Picture::Fill(Rect area, int colour) {
    const std::optional<Rect> part = Clip(area);
    if (!part) return;
    for (int y = part->top; y <= part->bottom; ++y)
        std::fill_n(PixelAt(part->left, y), part->Width(), PaletteNumber(colour));
    NoteChange(*part);
}

void Picture::Outline(Rect area, int colour) {
    for (const int y : {area.top, area.bottom}) Fill({area.left, y, area.right, y}, colour);
    for (const int x : {area.left, area.right}) Fill({x, area.top, x, area.bottom}, colour);
}

// A steep line is a flat one mirrored at the diagonal. Only the steps across the picture are taken.
void Picture::Line(Point from, Point to, int colour, LineStyle style, WriteMode mode) {
    const bool steep = std::abs(int64_t{to.y} - from.y) > std::abs(int64_t{to.x} - from.x);
    from = Mirrored(from, steep);
    to = Mirrored(to, steep);
    if (from.x > to.x) std::swap(from, to);
    const double run = std::max(static_cast<double>(to.x) - from.x, 1.0);
    const double rise = static_cast<double>(to.y) - from.y;
    const uint16_t pattern = kLinePatterns[static_cast<int>(style)];
    for (int x = std::max(from.x, 0); x <= std::min(to.x, kWholePicture.right); ++x) {
        const int64_t step = int64_t{x} - from.x;
        if (!(pattern & 0x8000 >> step % 16)) continue;
        const int y = Limited(from.y + std::llround(rise * static_cast<double>(step) / run));
        PutPixel(Mirrored({x, y}, steep), colour, mode);
    }
}

// The upper and the lower quarter column by column, then the other two mirrored. No pixel is set twice.
void Picture::Circle(Point centre, int radius, int colour, WriteMode mode) {
    if (radius == 0) PutPixel(centre, colour, mode);
    if (radius <= 0) return;
    for (const bool mirror : {false, true}) {
        const Point middle = Mirrored(centre, mirror);
        const int last = std::min(Limited(int64_t{middle.x} + radius), kWholePicture.right);
        for (int x = std::max(Limited(int64_t{middle.x} - radius), 0); x <= last; ++x) {
            const int64_t along = std::abs(int64_t{x} - middle.x);
            const int64_t across = std::llround(std::sqrt(int64_t{radius} * radius - along * along));
            if (along > across || (mirror && along == across)) continue;
            for (const int64_t y : {middle.y - across, middle.y + across})
                PutPixel(Mirrored({x, Limited(y)}, mirror), colour, mode);
        }
    }
}

void Picture::PutPixel(Point at, int colour, WriteMode mode) {
    if (!kWholePicture.Holds(at)) return;
    uint8_t& pixel = *PixelAt(at.x, at.y);
    pixel = PaletteNumber(mode == WriteMode::kXor ? pixel ^ colour : colour);
    NoteChange({at.x, at.y, at.x, at.y});
}

int Picture::GetPixel(Point at) const { return kWholePicture.Holds(at) ? Row(at.y)[at.x] : 0; }

void Picture::Stamp(Point at, const Glyph& glyph, int colour, bool halfToned) {
    const std::optional<Rect> part = ClipSized(at, glyph.width, glyph.height);
    if (!part || std::ssize(glyph.rows) < int64_t{glyph.RowBytes()} * glyph.height) return;
    // A copy, which the writing of pixels can't change: it stays in registers.
    const Glyph shape = glyph;
    const uint8_t ink = PaletteNumber(colour);
    for (int y = part->top; y <= part->bottom; ++y) {
        uint8_t* const row = PixelAt(0, y);
        for (int x = part->left; x <= part->right; ++x) {
            const uint8_t mask = -shape.IsPainted({x - at.x, y - at.y}, halfToned);
            row[x] = (row[x] & ~mask) | (ink & mask);
        }
    }
    NoteChange(*part);
    if (reader_) reader_->Note(at, glyph, ink, halfToned);
}

SavedBlock Picture::Save(Rect area) const {
    const std::optional<Rect> part = Clip(area);
    if (!part) return {};
    SavedBlock block{*part, {}};
    block.cutOff = {Limited(int64_t{part->left} - std::min(area.left, area.right)),
                    Limited(int64_t{part->top} - std::min(area.top, area.bottom))};
    block.pixels.reserve(part->Width() * part->Height());
    for (int y = part->top; y <= part->bottom; ++y) {
        const auto row = Row(y).subspan(part->left, part->Width());
        block.pixels.insert(block.pixels.end(), row.begin(), row.end());
    }
    return block;
}

void Picture::Restore(const SavedBlock& block) {
    Restore(block, {block.place.left - block.cutOff.x, block.place.top - block.cutOff.y});
}

void Picture::Restore(const SavedBlock& block, Point at) {
    const Rect& place = block.place;
    const Point corner{Limited(int64_t{at.x} + block.cutOff.x), Limited(int64_t{at.y} + block.cutOff.y)};
    const std::optional<Rect> part = ClipSized(corner, place.Width(), place.Height());
    if (!part || std::ssize(block.pixels) < int64_t{place.Width()} * place.Height()) return;
    for (int y = part->top; y <= part->bottom; ++y) {
        const uint8_t* const row = &block.pixels[(y - corner.y) * place.Width() + part->left - corner.x];
        std::transform(row, row + part->Width(), PixelAt(part->left, y), PaletteNumber);
    }
    NoteChange(*part);
    const Point shift{corner.x - place.left, corner.y - place.top};
    if (reader_ && shift != Point{}) reader_->NoteMoved(*this, place, shift);
}

void Picture::Copy(const Picture& from, Rect area) {
    reader_ = from.reader_;
    const std::optional<Rect> part = Clip(area);
    if (!part) return;
    for (int y = part->top; y <= part->bottom; ++y)
        std::ranges::copy(from.Row(y).subspan(part->left, part->Width()), PixelAt(part->left, y));
    NoteChange(*part);
}

const Palette& Picture::GetPalette() const { return palette_; }

void Picture::SetPalette(const Palette& palette) {
    if (std::exchange(palette_, palette) != palette) NoteChange(kWholePicture);
}

std::span<const uint8_t, kPictureWidth> Picture::Row(int y) const {
    return std::span<const uint8_t, kPictureWidth>(&pixels_[y * kPictureWidth], kPictureWidth);
}

std::optional<Rect> Picture::TakeChanged() { return std::exchange(changed_, std::nullopt); }

void Picture::NoteChange(Rect area) {
    const Rect before = changed_.value_or(area);
    changed_ = {std::min(before.left, area.left), std::min(before.top, area.top),
                std::max(before.right, area.right), std::max(before.bottom, area.bottom)};
}

void Picture::MakeReadable() {
    if (!reader_) reader_ = std::make_shared<PictureReader>();
}

std::vector<ShownText> Picture::ReadTexts(Rect area) const {
    const std::optional<Rect> part = Clip(area);
    if (!reader_ || !part) return {};
    return reader_->Read(*this, *part);
}

std::string Picture::ReadText(Rect area) const { return JoinIntoLines(ReadTexts(area)); }

}  // namespace platform
