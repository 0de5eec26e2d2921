#include "terminal/core/popups/keyboard_lock.h"

#include <cctype>

#include "terminal/core/base/fields.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using platform::kBlack;
using platform::kLightGrey;

constexpr int kInset = 2;
constexpr Point kTitleAt{218, 202};
constexpr Point kPromptAt{192, 238};
constexpr Point kInputAt{348, 238};
constexpr size_t kInputLength = sizeof(common::UserRecord::password);

}  // namespace

void KeyboardLock::Lock() {
    box_.Open(kNoticeArea, kInset);
    terminal_.paint.DrawFontText(kTitleAt, "系统键盘已被锁定!", Font::k24, platform::kRed, kLightGrey);
    terminal_.paint.DrawFontText(kPromptAt, "输入密码解锁:", Font::k24, kBlack, kLightGrey);
    input_.clear();
    DrawInput();
}

void KeyboardLock::HandleKey(Key key) {
    if (!IsLocked()) return;
    const char character = platform::CharOf(key);
    if (key == platform::kEnter) {
        const bool isRight = input_ == TextIn(terminal_.session.user.record.password);
        input_.clear();
        if (isRight) return box_.Close();
    } else if (key == platform::kBackspace && !input_.empty()) {
        input_.pop_back();
    } else if (std::isalnum(character) && input_.size() < kInputLength) {
        input_ += character;
    } else {
        return;
    }
    DrawInput();
}

void KeyboardLock::DrawInput() {
    std::string field = std::string(input_.size(), '*') + '_';
    field.resize(kInputLength, ' ');
    terminal_.paint.DrawFontText(kInputAt, field, Font::k24, kBlack, kLightGrey);
}

}  // namespace terminal
