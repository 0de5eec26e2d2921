// For tests: notices that show as a bare text, and remember what they were asked.
#pragma once

#include "common/text.h"
#include "terminal/core/terminal.h"

namespace terminal {

class TestNotices : public AlarmNotices {
public:
    explicit TestNotices(Terminal& terminal) : terminal_(terminal) { terminal.notice.SetNotices(*this); }

    void ShowAlarmReached(Painter& paint, StockRef stock, AlarmReason reason) override {
        Show(paint, common::Format("alarm %s %d", terminal_.tables.QuoteOf(stock).code.c_str(),
                                   static_cast<int>(reason)));
    }
    void ShowAlarmMessage(Painter& paint, NoticeKind, std::string_view text) override {
        Show(paint, std::string(text));
    }
    void DeleteAlarm(const common::AlarmCondition& condition) override { deleted.push_back(condition); }

    std::vector<std::string> shown;
    std::vector<common::AlarmCondition> deleted;

private:
    void Show(Painter& paint, const std::string& text) {
        paint.ClearRect(kNoticeArea);
        paint.DrawFontText({192, 200}, text.substr(0, 32), Font::k16, Colour::kText);
        shown.push_back(text);
    }

    Terminal& terminal_;
};

}  // namespace terminal
