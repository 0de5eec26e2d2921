// The box in which price alarms and the broadcast's messages pop up. The receiver raises them, the screens of
// the alarms draw them, the key loop closes them.
#pragma once

#include <string_view>

#include "platform/screen/picture.h"
#include "terminal/core/base/stock_ref.h"

namespace terminal {

constexpr platform::Rect kNoticeArea{188, 188, 452, 275};

// Enter on news leads to their details.
enum class NoticeKind { kNone, kAlarm, kMessage, kNews };

enum class AlarmReason { kCeiling = 1, kFloor, kTotalVolume, kTradeVolume };

class AlarmNotices {
public:
    virtual ~AlarmNotices() = default;

    // Both draw into the notice area, which has been saved. A tone that they leave on ends with the box.
    virtual void ShowAlarmReached(StockRef stock, AlarmReason reason) = 0;
    virtual void ShowAlarmMessage(NoticeKind kind, std::string_view text) = 0;
    // By its place in the alarm table.
    virtual void DeleteAlarm(int condition) = 0;
};

struct Terminal;

class NoticeBox {
public:
    explicit NoticeBox(Terminal& terminal) : terminal_(terminal) {}

    // Until there are some, nothing pops up. They must outlive the box.
    void SetNotices(AlarmNotices& notices) { notices_ = &notices; }

    void RaiseAlarm(StockRef stock, int condition, AlarmReason reason);
    void RaiseMessage(NoticeKind kind, std::string_view text);
    NoticeKind Kind() const { return kind_; }

    // Once a pass, before the page sees the key.
    void Serve();
    // Brings back what it covered, and closes the pop-ups among that.
    void Close();

private:
    bool Open(NoticeKind kind);
    // Whether it closes the box.
    bool TakeKey(uint64_t millisShown);

    Terminal& terminal_;
    AlarmNotices* notices_ = nullptr;
    NoticeKind kind_ = NoticeKind::kNone;
    int condition_ = 0;
    uint64_t shownMillis_ = 0;
    platform::SavedBlock covered_;
};

}  // namespace terminal
