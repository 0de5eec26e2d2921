#include "terminal/core/popups/calculator.h"

#include <algorithm>

#include "common/text.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using platform::kBlack;
using platform::kBlue;
using platform::kLightGrey;

constexpr Rect kBox{215, 113, 425, 327};
constexpr int kInset = 10;
constexpr Point kTitleAt{296, 115};
constexpr Point kWayOutAt{356, 310};
constexpr Rect kDisplay{240, 139, 400, 164};
constexpr Point kOperatorAt{256, 144};
constexpr Point kNumberAt{272, 144};

constexpr int kClickHertz = 1000;
constexpr int kFlashMillis = 40;

struct Button {
    char key;
    int row;
    int column;
    // Only buttons that are two columns wide show more than their key.
    std::string_view wideLabel = {};

    Rect Place() const {
        const Point corner{240 + 41 * column, 172 + 27 * row};
        return {corner.x, corner.y, corner.x + (wideLabel.empty() ? 37 : 78), corner.y + 21};
    }
    void DrawLabel(Painter& paint, int colour) const {
        const std::string_view label = wideLabel.empty() ? std::string_view(&key, 1) : wideLabel;
        paint.DrawFontText({Place().left + 15, Place().top + 3}, label, Font::k16, colour, kLightGrey);
    }
};

// clang-format off
constexpr Button kButtons[] = {
    {Calculation::kBackspace, 0, 0, "后退 ←"}, {Calculation::kClear, 0, 2, "清除 C "},
    {'7', 1, 0}, {'8', 1, 1}, {'9', 1, 2}, {'/', 1, 3},
    {'4', 2, 0}, {'5', 2, 1}, {'6', 2, 2}, {'*', 2, 3},
    {'1', 3, 0}, {'2', 3, 1}, {'3', 3, 2}, {'-', 3, 3},
    {'0', 4, 0}, {'.', 4, 1}, {'=', 4, 2}, {'+', 4, 3},
};
// clang-format on

char ButtonKeyOf(Key key) {
    const char character = platform::CharOf(key);
    return character == '\r' ? '=' : character == 'c' ? Calculation::kClear : character;
}

void DrawDisplay(Painter& paint, const Calculation& calculation) {
    const std::string sign(1, calculation.PendingOperator());
    const std::string number = common::Format("%15s", calculation.Display().c_str());
    paint.DrawFontText(kOperatorAt, sign, Font::k16, kBlack, kLightGrey);
    paint.DrawFontText(kNumberAt, number, Font::k16, kBlack, kLightGrey);
}

}  // namespace

void Calculator::Open() {
    calculation_ = {};
    terminal_.popups.Open(*this);
}

Rect Calculator::Area() const { return kBox; }

void Calculator::Draw(Painter& paint) {
    paint.DrawPanelBox(kBox, kInset);
    paint.DrawFontText(kTitleAt, "计算器", Font::k16, Colour::kBackground, kLightGrey);
    paint.DrawFontText(kWayOutAt, "Esc退出", Font::k16, Colour::kBackground, kLightGrey);
    paint.Outline(kDisplay, kBlue);
    for (const Button& button : kButtons) {
        paint.Outline(button.Place(), kBlue);
        button.DrawLabel(paint, button.key == pressed_ ? platform::kYellow : kBlue);
    }
    DrawDisplay(paint, calculation_);
}

Key Calculator::HandleKey(Key key) {
    if (key == platform::kEsc)
        terminal_.popups.Close(*this);
    else
        Press(ButtonKeyOf(key));
    return kNoKey;
}

void Calculator::Press(char key) {
    if (std::ranges::find(kButtons, key, &Button::key) == std::end(kButtons)) return;
    pressed_ = key;
    terminal_.popups.Redraw(*this);
    terminal_.screen.Sound(kClickHertz);
    terminal_.screen.Wait(kFlashMillis);
    terminal_.screen.Sound(0);
    pressed_ = 0;
    calculation_.Press(key);
}

}  // namespace terminal
