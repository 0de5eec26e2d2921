/*
 * Draws, copies and shrinks one-bit pictures kept as a string of rows in whole bytes. Drawing goes
 * through Set, which ignores what lies outside, and Paste only adds pixels, so pictures can be
 * laid over each other. Squeezed copies the inked rows and then unites one pair of neighbours at a
 * time until the height fits.
 */
#include "sample/terminal_fonts/bitmap.h"

#include <algorithm>

namespace sample {

// A width of 12 takes (12 + 7) / 8 = 2 bytes a row. At least one byte is kept, as Height divides
// by it.
Bitmap::Bitmap(int width, int height)
    : width_(width), rowBytes_(std::max((width + 7) / 8, 1)), rows_(rowBytes_ * height, '\0') {}

Bitmap::Bitmap(int width, int rowBytes, common::Bytes rows)
    : width_(width), rowBytes_(std::max(rowBytes, 1)), rows_(common::TextOf(rows)) {}

// Pixel 10 is in byte 1 of its row, under the mask 0x80 >> 2 = 0x20.
bool Bitmap::Get(int x, int y) const { return Holds(x, y) && rows_[y * rowBytes_ + x / 8] & 0x80 >> x % 8; }

void Bitmap::Set(int x, int y) {
    if (Holds(x, y)) rows_[y * rowBytes_ + x / 8] |= static_cast<char>(0x80 >> x % 8);
}

void Bitmap::SetRun(int left, int right, int y) {
    for (int x = left; x <= right; ++x) Set(x, y);
}

void Bitmap::Paste(const Bitmap& other, int left, int top) {
    for (int y = 0; y < other.Height(); ++y)
        for (int x = 0; x < other.Width(); ++x)
            if (other.Get(x, y)) Set(left + x, top + y);
}

int Bitmap::InkTop() const {
    const int end = InkEnd();
    int top = 0;
    while (top < end && IsBlankRow(top)) ++top;
    return top;
}

int Bitmap::InkEnd() const {
    int end = Height();
    while (end > 0 && IsBlankRow(end - 1)) --end;
    return end;
}

Bitmap Bitmap::Squeezed(int height) const {
    Bitmap ink(width_, InkEnd() - InkTop());
    ink.Paste(*this, 0, -InkTop());
    // Among equals the pairs are taken from the top and from the bottom in turn, which keeps the middle.
    for (bool fromTop = true; ink.Height() > std::max(height, 1); fromTop = !fromTop) {
        int best = 0;
        for (int y = 1; y < ink.Height() - 1; ++y) {
            const int gain = ink.DifferenceToNextRow(best) - ink.DifferenceToNextRow(y);
            // Among equal pairs this keeps the first when fromTop is set, and the last otherwise.
            if (gain > 0 || (gain == 0 && !fromTop)) best = y;
        }
        ink.UniteWithNextRow(best);
    }
    return ink;
}

bool Bitmap::IsBlankRow(int y) const {
    return std::string_view(rows_).substr(y * rowBytes_, rowBytes_).find_first_not_of('\0') == rows_.npos;
}

int Bitmap::DifferenceToNextRow(int y) const {
    int pixels = 0;
    for (int x = 0; x < width_; ++x) pixels += Get(x, y) != Get(x, y + 1);
    return pixels;
}

void Bitmap::UniteWithNextRow(int y) {
    // A single pixel more is a hook, which would close an open bow: a 3 would become an 8.
    const bool isHook = DifferenceToNextRow(y) == 1 && !IsBlankRow(y) && !IsBlankRow(y + 1);
    // Uniting takes the pixels of both rows; for a hook only the common ones stay, which drops the
    // single pixel.
    for (int i = y * rowBytes_; i < (y + 1) * rowBytes_; ++i)
        rows_[i] = isHook ? rows_[i] & rows_[i + rowBytes_] : rows_[i] | rows_[i + rowBytes_];
    rows_.erase((y + 1) * rowBytes_, rowBytes_);
}

}  // namespace sample
