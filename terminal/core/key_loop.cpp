#include "terminal/core/key_loop.h"

#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "terminal/core/menus/navigation.h"

namespace terminal {
namespace {

// After a key a screen may take some passes to leave, to enter and to set itself up.
constexpr int kPassesWithoutRest = 5;
constexpr int kPressesToQuit = 3;
constexpr ScreenCode kTradingCode = kTradingGroup << 24;
constexpr int kWarningHertz = 1200;

}  // namespace

KeyLoop::KeyLoop(Terminal& terminal)
    : terminal_(terminal), context_(terminal.context), startMillis_(platform::TickMillis()) {
    RestoreWindowState(terminal_);
    context_.number = ScreenForListCode(terminal_, context_.code);
    if (context_.IsMenu()) context_.stock = {};
    terminal_.bottomLine.DrawMarqueeFrame();
    terminal_.screen.DropKeys();
}

Ending KeyLoop::Run() {
    for (int briskPasses = kPassesWithoutRest;;) {
        const Key key = terminal_.screen.WaitKey(briskPasses > 0 ? 0 : kRestMillis);
        briskPasses = key != kNoKey ? kPassesWithoutRest : std::max(briskPasses - 1, 0);
        if (const auto ending = Pass(key)) return *ending;
    }
}

std::optional<Ending> KeyLoop::Pass(Key key) {
    if (IsRunTimeOver()) {
        ShowRunTimeOver();
        return Ending::kRestart;
    }
    if (TakeKey(Remapped(key))) {
        ServePopups();
        if (const auto ending = ServePage()) return ending;
    }
    terminal_.bottomLine.ScrollMarquee();
    if (context_.quitRequested) return Ending::kCommand;
    if (quitPresses_ == kPressesToQuit) return Ending::kQuit;
    return {};
}

bool KeyLoop::IsRunTimeOver() {
    const int64_t minutes = terminal_.session.switches.runMinutes;
    if (minutes <= 0) return false;
    const auto left = static_cast<int>(minutes * 60 - (platform::TickMillis() - startMillis_) / 1000);
    if (context_.IsMenu() && left >= 0 && std::exchange(shownSeconds_, left) != left)
        terminal_.paint.DrawFontText({82, 36}, common::Format("%02d:%02d", left / 60, left % 60), Font::k16,
                                     platform::kLightRed);
    return left <= 0;
}

void KeyLoop::ShowRunTimeOver() {
    Painter& paint = terminal_.paint;
    terminal_.screen.Sound(kWarningHertz);
    paint.DrawPanelBox(kNoticeArea, 2);
    paint.DrawFontText({192, 204}, "系统预设运行时间已到!", Font::k24, platform::kRed, platform::kLightGrey);
    paint.DrawFontText({232, 242}, "三秒钟后程序将自动退出", Font::k16, platform::kBlack,
                       platform::kLightGrey);
    terminal_.screen.Wait(1000);
    terminal_.screen.Sound(0);
    terminal_.screen.Wait(2000);
}

Key KeyLoop::Remapped(Key key) const {
    const Switches& switches = terminal_.session.switches;
    if (key == switches.disabledKey) return kNoKey;
    return key == switches.substituteKey && key != kNoKey ? switches.disabledKey : key;
}

bool KeyLoop::TakeKey(Key key) {
    context_.key = kNoKey;
    if (key == kNoKey) return true;
    if (terminal_.lock.IsLocked()) {
        terminal_.lock.HandleKey(key);
        return true;
    }
    if (key == platform::kCtrlEnd && (context_.code == kTopMenuCode || context_.code == kTradingCode)) {
        ++quitPresses_;
        return false;
    }
    if (key == platform::kAltS) {
        SaveSettings();
        return false;
    }
    quitPresses_ = 0;
    context_.key = key;
    return true;
}

// A tone says that the settings were saved.
void KeyLoop::SaveSettings() {
    SaveWindowState(terminal_);
    if (!terminal_.settings.WriteUserConfig(ConfigPart::kWindows)) return;
    terminal_.screen.Sound(kWarningHertz);
    terminal_.screen.Wait(100);
    terminal_.screen.Sound(0);
}

void KeyLoop::ServePopups() {
    terminal_.notice.Serve();
    const bool isEsc = context_.key == platform::kEsc;
    if (context_.helpOpen) {
        if (isEsc) {
            context_.helpOpen = false;
            context_.redraw = true;
            terminal_.help.OpenHelpWindow();
        }
        context_.key = kNoKey;
    } else if (context_.calculatorOpen) {
        if (isEsc) {
            context_.calculatorOpen = false;
            context_.redraw = true;
        }
        terminal_.calculator.RunCalculator();
        context_.key = kNoKey;
    }
}

std::optional<Ending> KeyLoop::ServePage() {
    bool wantsRestart = false;
    if (!context_.IsMenu())
        wantsRestart = terminal_.dispatcher.RunScreen() == ScreenResult::kRestart;
    else if (!terminal_.menus.RunMenuScreen())
        return Ending::kHandOver;
    if (terminal_.receiver.IsOpen() && (!terminal_.receiver.PollReceiver() || wantsRestart))
        return Ending::kRestart;
    return {};
}

}  // namespace terminal
