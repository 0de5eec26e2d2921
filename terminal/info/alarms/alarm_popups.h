// What pops up while quotes arrive: price alarms that are reached, and the broadcast's messages.
#pragma once

#include "terminal/core/live/notices.h"

namespace terminal {

class AlarmPopups : public AlarmNotices {
public:
    explicit AlarmPopups(Terminal& terminal) : terminal_(terminal) {}

    void ShowAlarmReached(Painter& paint, StockRef stock, AlarmReason reason) override;
    void ShowAlarmMessage(Painter& paint, NoticeKind kind, std::string_view text) override;
    void DeleteAlarm(const common::AlarmCondition& condition) override;

private:
    Terminal& terminal_;
};

}  // namespace terminal
