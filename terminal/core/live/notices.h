// The box in which price alarms and the broadcast's messages pop up. The receiver raises them, and the
// screens of the alarms draw them.
#pragma once

#include <functional>
#include <string_view>

#include "common/datatree/terminal_files.h"
#include "terminal/core/popups/popup_stack.h"

namespace terminal {

constexpr platform::Rect kNoticeArea{188, 188, 452, 275};

// Enter on news leads to their details.
enum class NoticeKind { kNone, kAlarm, kMessage, kNews };

enum class AlarmReason { kCeiling = 1, kFloor, kTotalVolume, kTradeVolume };

class AlarmNotices {
public:
    virtual ~AlarmNotices() = default;

    // Both draw the notice area, again if need be.
    virtual void ShowAlarmReached(Painter& paint, StockRef stock, AlarmReason reason) = 0;
    virtual void ShowAlarmMessage(Painter& paint, NoticeKind kind, std::string_view text) = 0;
    // Nothing for one that the user has deleted meanwhile.
    virtual void DeleteAlarm(const common::AlarmCondition& condition) = 0;
};

class NoticeBox : public Popup {
public:
    explicit NoticeBox(Terminal& terminal) : terminal_(terminal) {}

    // Until there are some, nothing pops up. They must stay while the terminal runs.
    void SetNotices(AlarmNotices& notices) { notices_ = &notices; }

    // Its tone ends with the box.
    void RaiseAlarm(StockRef stock, const common::AlarmCondition& condition, AlarmReason reason);
    void RaiseMessage(NoticeKind kind, std::string_view text);
    // The kind of the notice that is open.
    NoticeKind Kind() const;

    Rect Area() const override { return kNoticeArea; }
    void Draw(Painter& paint) override { show_(paint); }
    Key HandleKey(Key key) override;
    // An alarm stays until a key is pressed, all others for the seconds of the settings.
    void Advance() override;

private:
    bool IsAnswer(Key key) const;
    void Open(NoticeKind kind, std::function<void(Painter&)> show);
    void Close();
    uint64_t MillisShown() const;

    Terminal& terminal_;
    AlarmNotices* notices_ = nullptr;
    NoticeKind kind_ = NoticeKind::kNone;
    std::function<void(Painter&)> show_;
    common::AlarmCondition condition_{};
    uint64_t shownMillis_ = 0;
};

}  // namespace terminal
