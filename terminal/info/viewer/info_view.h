// What the title list, the tab page and the article pager share: where their lines stand, and what a screen
// asks of them in one pass.
#pragma once

#include "terminal/core/draw/painter.h"
#include "terminal/core/paged_list.h"

namespace terminal {

struct InfoViewLayout {
    constexpr int LineHeight() const { return CellHeight(font) + gap; }
    constexpr Point LineAt(int line, int indent = 0) const {
        return {at.x + indent, at.y + line * LineHeight()};
    }
    // From there to the right edge of the work area.
    constexpr Rect AreaFrom(int left) const { return {left, at.y, kWorkArea.right, LineAt(lines).y - gap}; }

    Point at;
    // Bytes of a line.
    int characters = 0;
    int lines = 0;
    int gap = 0;
    Font font = Font::k16;
};

constexpr InfoViewLayout kFullScreenLayout{{20, 60}, 76, 20, 3};
constexpr InfoViewLayout kLargeFontLayout{{20, 60}, 50, 14, 3, Font::k24};
constexpr InfoViewLayout kListAbovePreviewLayout{{20, 60}, 76, 8, 3};
constexpr InfoViewLayout kPreviewLayout{{20, 215}, 76, 12, 3};
constexpr InfoViewLayout kArticleBoxLayout{{457, 286}, 22, 9, 1};

// The row above the lines, for headings and the page number.
constexpr Rect kInfoHeadRow{kWorkArea.left, 42, kWorkArea.right, 57};
constexpr Point kInfoPageNumberAt{532, kInfoHeadRow.top};
// Left of the lines, for a cursor.
constexpr int kInfoMargin = 10;

enum class InfoCursor { kNone, kEnter, kLeft, kRight, kUp, kDown };

struct InfoViewEvent {
    InfoCursor cursor = InfoCursor::kNone;
    PageCommand page = PageCommand::kNone;
};

constexpr char kNoInfoText[] = "无本栏资料！";

// In place of a list or of tabs.
inline void DrawNoInfo(Painter& paint, const InfoViewLayout& layout) {
    constexpr int kIndent = 240;
    paint.DrawFontText(layout.LineAt(layout.lines / 2 - 1, kIndent), kNoInfoText, Font::k16, Colour::kText);
}

}  // namespace terminal
