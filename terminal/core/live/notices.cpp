#include "terminal/core/live/notices.h"

#include <utility>

#include "platform/clock.h"
#include "terminal/core/menus/common_keys.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

// A key that was meant for the page doesn't close news before they were seen.
constexpr uint64_t kLeastNewsMillis = 1000;

}  // namespace

void NoticeBox::RaiseAlarm(StockRef stock, int condition, AlarmReason reason) {
    if (kind_ != NoticeKind::kNone || !Open(NoticeKind::kAlarm)) return;
    condition_ = condition;
    notices_->ShowAlarmReached(stock, reason);
}

void NoticeBox::RaiseMessage(NoticeKind kind, std::string_view text) {
    if (Open(kind)) notices_->ShowAlarmMessage(kind, text);
}

bool NoticeBox::Open(NoticeKind kind) {
    // The lock has the same place, and no key would reach the box.
    if (!notices_ || terminal_.lock.IsLocked()) return false;
    if (kind_ == NoticeKind::kNone) covered_ = terminal_.paint.GetPicture().Save(kNoticeArea);
    kind_ = kind;
    shownMillis_ = platform::TickMillis();
    terminal_.context.redraw = false;
    return true;
}

void NoticeBox::Serve() {
    if (kind_ == NoticeKind::kNone) return;
    terminal_.context.redraw = false;
    const uint64_t millisShown = platform::TickMillis() - shownMillis_;
    const bool isOver =
        kind_ != NoticeKind::kAlarm && millisShown >= terminal_.settings.config.popupSeconds * uint64_t{1000};
    if (TakeKey(millisShown) || isOver) Close();
}

bool NoticeBox::TakeKey(uint64_t millisShown) {
    ScreenContext& context = terminal_.context;
    if (context.key == kNoKey) return false;
    if (kind_ == NoticeKind::kNews && context.key == platform::kEnter) {
        ClearTypedCommand(terminal_);
        return false;
    }
    if (std::exchange(context.key, kNoKey) == platform::kDelete) {
        if (kind_ == NoticeKind::kAlarm)
            notices_->DeleteAlarm(condition_);
        else
            terminal_.session.switches.alarmMessages = false;
    }
    return kind_ != NoticeKind::kNews || millisShown >= kLeastNewsMillis;
}

void NoticeBox::Close() {
    if (kind_ == NoticeKind::kNone) return;
    kind_ = NoticeKind::kNone;
    terminal_.paint.GetPicture().Restore(covered_);
    terminal_.screen.Sound(0);

    ScreenContext& context = terminal_.context;
    context.redraw = true;
    CloseHelpAndCalculator(terminal_);
    if (context.wizardOpen) {
        ClearTypedCommand(terminal_);
        terminal_.wizard.Close();
    }
}

}  // namespace terminal
