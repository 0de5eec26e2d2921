#include "terminal/core/live/notices.h"

#include "platform/clock.h"
#include "terminal/core/terminal.h"

namespace terminal {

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

void NoticeBox::Close() {
    if (kind_ == NoticeKind::kNone) return;
    kind_ = NoticeKind::kNone;
    terminal_.paint.GetPicture().Restore(covered_);
    terminal_.screen.Sound(0);
    terminal_.context.redraw = true;
}

}  // namespace terminal
