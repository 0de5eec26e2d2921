#include "terminal/quotes/trend/info_strip.h"

#include "terminal/core/base/read_watch.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kLeft = 5;
constexpr int kRight = 56;
constexpr int kColumnWidth = 17;
constexpr int kRows = 10;
constexpr size_t kRowBytes = 2;

void DrawColumn(Painter& paint, Point at, int rowHeight, std::string_view text, int colour) {
    for (int row = 0; row < kRows && !text.empty(); ++row) {
        const std::string_view cell = CutDrawn(text, kRowBytes);
        paint.DrawFontText({at.x, at.y + row * rowHeight}, cell, Font::k16, colour);
        text.remove_prefix(cell.size());
    }
}

}  // namespace

bool ReadInfo4Items(Terminal& terminal, const PictureFrame& frame, StockRef stock) {
    if (frame.suppressesStrip) return false;
    const auto strip =
        ReadOrNone([&] { return LoadInfoStrip(terminal.tables, stock, terminal.session.systemDate); });
    if (!strip) return false;

    const int rowHeight = frame.isSmall ? 15 : 16;
    Point at{frame.right + kLeft, frame.bottom - kRows * rowHeight};
    terminal.paint.ClearRect({at.x, at.y, frame.right + kRight, frame.bottom});
    for (const std::string& text : strip->texts) {
        DrawColumn(terminal.paint, at, rowHeight, DrawableText(text), strip->colour);
        at.x += kColumnWidth;
    }
    return true;
}

}  // namespace terminal
