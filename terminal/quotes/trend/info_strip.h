// The information provider's strip: three vertical texts to the right of a security's picture.
#pragma once

#include "terminal/core/base/stock_ref.h"

namespace terminal {

struct Terminal;

// What the strip needs to know of the picture.
struct PictureFrame {
    int right = 0;
    int bottom = 0;
    // The strip's rows are 15 pixels high instead of 16.
    bool isSmall = false;
    bool suppressesStrip = false;
};

// Reads the strip anew and draws it. False when there is none for today, and its place is untouched.
bool ReadInfo4Items(Terminal& terminal, const PictureFrame& frame, StockRef stock);

}  // namespace terminal
