#include "terminal/core/menus/choice_box.h"

#include <utility>

#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kColumns = 2;
constexpr int kRowHeight = 24;
constexpr int kPaper = platform::kLightGrey;

}  // namespace

bool ChoiceBox::IsOpen() const { return box_ && terminal_.context.dialog == dialog_; }

void ChoiceBox::Open() {
    // A screen that only cleared the context's mark has drawn another page since.
    if (!IsOpen()) box_.emplace(terminal_);
    box_->Open(layout_.box, 0);
    terminal_.context.dialog = dialog_;
    selected_ = 0;
}

void ChoiceBox::Close() {
    if (!IsOpen()) return;
    box_->Close();
    terminal_.context.dialog = Dialog::kNone;
}

Key ChoiceBox::TakeKey() {
    if (!IsOpen()) return kNoKey;
    // A notice that came and went has set it.
    terminal_.context.redraw = false;
    return std::exchange(terminal_.context.key, kNoKey);
}

void ChoiceBox::DrawText(Point at, std::string_view text, int colour) {
    terminal_.paint.DrawFontText(at, text, Font::k16, colour, kNoBackground);
}

void ChoiceBox::DrawItem(int item, std::string_view text, int colour) {
    const Point offset = OffsetOf(item);
    DrawText({layout_.text.x + offset.x, layout_.text.y + offset.y}, text, colour);
}

void ChoiceBox::Select(int item) {
    DrawFrame(kPaper);
    selected_ = item;
    DrawFrame(platform::kRed);
}

void ChoiceBox::Move(Key key, int count) {
    int item = selected_;
    if (key == platform::kUp) item -= kColumns;
    if (key == platform::kDown) item += kColumns;
    if (key == platform::kRight && (item % kColumns == 0 || layout_.rightGoesOn)) ++item;
    if (key == platform::kLeft && item % kColumns != 0) --item;
    if (item != selected_ && item >= 0 && item < count) Select(item);
}

Point ChoiceBox::OffsetOf(int item) const {
    return {layout_.columnWidth * (item % kColumns), kRowHeight * (item / kColumns)};
}

void ChoiceBox::DrawFrame(int colour) {
    const auto [x, y] = OffsetOf(selected_);
    const Rect& frame = layout_.frame;
    terminal_.paint.Outline({frame.left + x, frame.top + y, frame.right + x, frame.bottom + y}, colour);
}

}  // namespace terminal
