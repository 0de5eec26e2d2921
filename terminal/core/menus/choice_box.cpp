#include "terminal/core/menus/choice_box.h"

namespace terminal {
namespace {

constexpr int kColumns = 2;
constexpr int kRowHeight = 24;

}  // namespace

void ChoiceBox::DrawText(Painter& paint, Point at, std::string_view text, int colour) {
    paint.DrawFontText(at, text, Font::k16, colour, kNoBackground);
}

void ChoiceBox::DrawItem(Painter& paint, int item, std::string_view text, int colour) const {
    const Point offset = OffsetOf(item);
    DrawText(paint, {layout_.text.x + offset.x, layout_.text.y + offset.y}, text, colour);
}

void ChoiceBox::DrawFrame(Painter& paint) const {
    const auto [x, y] = OffsetOf(selected_);
    const Rect& frame = layout_.frame;
    paint.Outline({frame.left + x, frame.top + y, frame.right + x, frame.bottom + y}, platform::kRed);
}

void ChoiceBox::Move(Key key, int count) {
    int item = selected_;
    if (key == platform::kUp) item -= kColumns;
    if (key == platform::kDown) item += kColumns;
    if (key == platform::kRight && (item % kColumns == 0 || layout_.rightGoesOn)) ++item;
    if (key == platform::kLeft && item % kColumns != 0) --item;
    if (item >= 0 && item < count) selected_ = item;
}

Point ChoiceBox::OffsetOf(int item) const {
    return {layout_.columnWidth * (item % kColumns), kRowHeight * (item / kColumns)};
}

}  // namespace terminal
