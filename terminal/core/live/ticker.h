// The news that run through the right-hand cell of the bottom line. Their files are read again after each
// round, and once a minute while there are none. While they can't be read, the text runs once more.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "terminal/core/draw/painter.h"

namespace terminal {

// The news files one behind the other, as one line of at most 1024 bytes.
std::string LoadMarqueeText();

class Ticker {
public:
    // Moves on by a pixel when its time has come, 18.2 times a second. Time that was missed isn't made up.
    void Step(Painter& paint, const Fonts& fonts);

private:
    void Scroll(Painter& paint);
    bool IsSet(int row) const;

    // As Fonts::RenderTextColumns gives it.
    std::vector<uint8_t> strip_;
    // The next to come in; behind the text's own come blank ones.
    size_t column_ = 0;
    // Of the latest step or reading.
    std::optional<uint64_t> tick_;
};

}  // namespace terminal
