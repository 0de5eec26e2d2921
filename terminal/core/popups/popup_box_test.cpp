#include "terminal/core/popups/test_popup.h"

namespace terminal {
namespace {

class PopupBoxTest : public PopupTest, AlarmNotices {
protected:
    PopupBoxTest() {
        PutHelp("#MAINMENU text");
        terminal.notice.SetNotices(*this);
    }

    struct Popup {
        const char* name;
        std::function<void()> open;
        std::function<void()> close;
    };
    const Popup help{"help", [this] { SetHelp(true); }, [this] { SetHelp(false); }};
    const Popup calculator{"calculator", [this] { SetCalculator(true); }, [this] { SetCalculator(false); }};
    const Popup lock{"lock", [this] { terminal.lock.Lock(); },
                     [this] { terminal.lock.HandleKey(platform::kEnter); }};
    const Popup notice{"notice", [this] { terminal.notice.RaiseMessage(NoticeKind::kMessage, ""); },
                       [this] { terminal.notice.Close(); }};

private:
    void ShowAlarmReached(StockRef, AlarmReason) override {}
    void ShowAlarmMessage(NoticeKind, std::string_view) override {
        terminal.paint.DrawPanelBox(kNoticeArea, 2);
    }
    void DeleteAlarm(int) override {}
};

TEST_F(PopupBoxTest, GivesThePageBackOnceHoweverOftenItIsOpenedAndClosed) {
    for (const Popup& popup : {help, calculator, lock}) {
        SCOPED_TRACE(popup.name);
        DrawPage(0);
        popup.open();
        popup.open();
        EXPECT_FALSE(ShowsOnlyThePage());
        EXPECT_FALSE(context.redraw);
        popup.close();
        EXPECT_TRUE(ShowsOnlyThePage());
        EXPECT_TRUE(context.redraw);

        DrawPage(1);
        popup.close();
        EXPECT_TRUE(ShowsOnlyThePage());
    }
}

TEST_F(PopupBoxTest, NeverBringsBackAnotherThatItWasOpenedOver) {
    for (const Popup& lower : {notice, help, calculator}) {
        for (const Popup& upper : {help, calculator, lock}) {
            SCOPED_TRACE(std::string(upper.name) + " over " + lower.name);
            lower.open();
            upper.open();
            EXPECT_EQ(context.helpOpen, upper.name == help.name);
            EXPECT_EQ(context.calculatorOpen, upper.name == calculator.name);
            lower.close();
            upper.close();
            EXPECT_TRUE(ShowsOnlyThePage());
        }
    }
}

}  // namespace
}  // namespace terminal
