// A picture of one bit a pixel, in which a glyph is made. What falls outside it is clear and stays so.
#pragma once

#include <string>

#include "common/bytes.h"

namespace sample {

class Bitmap {
public:
    Bitmap(int width, int height);
    // From rows of so many bytes each, the highest bit leftmost.
    Bitmap(int width, int rowBytes, common::Bytes rows);

    int Width() const { return width_; }
    int Height() const { return static_cast<int>(rows_.size()) / rowBytes_; }
    // Rows from the top in whole bytes, as a font file has them.
    const std::string& Rows() const { return rows_; }

    bool Get(int x, int y) const;
    void Set(int x, int y);
    void SetRun(int left, int right, int y);
    void Paste(const Bitmap& other, int left, int top);

    // The first row with a pixel, and the one behind the last. Equal in a blank picture.
    int InkTop() const;
    int InkEnd() const;
    // The rows from InkTop to InkEnd, brought down to at most the height by uniting the neighbours that are
    // most alike: straight strokes get shorter, and bars and bends stay.
    Bitmap Squeezed(int height) const;

private:
    bool Holds(int x, int y) const { return x >= 0 && x < width_ && y >= 0 && y < Height(); }
    bool IsBlankRow(int y) const;
    int DifferenceToNextRow(int y) const;
    void UniteWithNextRow(int y);

    int width_;
    int rowBytes_;
    std::string rows_;
};

}  // namespace sample
