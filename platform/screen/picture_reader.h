// Reads a Picture. It is told of every glyph that is stamped, and so knows what to look for and where;
// whether a glyph stands there is decided by the pixels alone. A line may cross it, and its first and last
// rows may be covered by the lines of text above and below.
#pragma once

#include <compare>
#include <map>

#include "platform/screen/picture.h"

namespace platform {

struct NotedGlyph {
    // In the order in which glyphs are joined into texts.
    int y = 0;
    int height = 0;
    int x = 0;
    int width = 0;
    int colour = 0;
    bool halfToned = false;
    std::string text;
    std::string rows;

    auto operator<=>(const NotedGlyph&) const = default;
};

// What came before a glyph when it was last stamped.
struct Stamping {
    // Counts up: of two glyphs that match equally well, the later one is read.
    uint64_t number = 0;
    // Blanks leave no pixels, so they count as part of the glyph that they lead to.
    std::string blanks;
    int blanksWidth = 0;
};

class PictureReader {
public:
    void Note(Point at, const Glyph& glyph, int colour, bool halfToned);
    // The pixels of the area were just copied to another place.
    void NoteMoved(const Picture& picture, Rect area, Point shift);

    std::vector<ShownText> Read(const Picture& picture, Rect area) const;

private:
    // Never forgotten: a saved block may bring any of them back.
    std::map<NotedGlyph, Stamping> glyphs_;
    uint64_t stamps_ = 0;
    // The last glyph, when it was a blank.
    std::optional<std::pair<NotedGlyph, Stamping>> lastBlank_;
};

std::string JoinIntoLines(std::vector<ShownText> texts);

}  // namespace platform
