#include "platform/dialog/dialog.h"

#include <gmock/gmock.h>

#include <thread>

#include "common/environment.h"
#include "platform/dialog/test_operator.h"
#include "platform/files.h"
#include "platform/test_folder.h"

namespace platform {
namespace {

using enum ControlKind;
using Key = TestOperator::Key;
using testing::ElementsAre;
using testing::IsEmpty;

enum Number { kText = 1, kEntry, kBox, kGo, kTick, kChoice, kPages };
// What the handlers other than OnCommand note.
enum Handler { kOk = 100, kCancel };

class NotingDialog : public Dialog {
public:
    explicit NotingDialog(unsigned buttonFlags = 0, Dialog* owner = nullptr)
        : Dialog({"标题",
                  200,
                  200,
                  {{kLabel, kText, "", {0, 0, 80, 12}},
                   {kEdit, kEntry, "代码", {30, 15, 50, 12}},
                   {kTextBox, kBox, "", {0, 30, 80, 30}},
                   {kButton, kGo, "查询", {0, 65, 40, 12}, buttonFlags},
                   {kCheckBox, kTick, "收日线", {0, 80, 40, 12}},
                   {kList, kChoice, "市场", {30, 95, 50, 12}},
                   {kTabs, kPages, "", {90, 0, 100, 150}}}},
                 owner) {}

    std::vector<int> calls;
    std::function<void(int)> onTimer;

private:
    void OnCommand(int number) override { calls.push_back(number); }
    void OnTimer(int timer) override { onTimer(timer); }
    void OnOK() override { calls.push_back(kOk); }
    void OnCancel() override { calls.push_back(kCancel); }
};

class DialogTest : public testing::Test {
protected:
    TestOperator person;
    NotingDialog dialog;
};

TEST_F(DialogTest, TextsStayGbk) {
    // The second byte of the last character is a backslash.
    const std::string text = "<b>深圳</b> 10%\x95\x5C";
    for (const int number : {kText, kEntry, kBox, kGo}) {
        dialog.SetText(number, text);
        EXPECT_EQ(dialog.GetText(number), text) << number;
    }
    dialog.LimitText(kEntry, 2);
    person.Type(dialog, kEntry, "上海A");
    EXPECT_EQ(dialog.GetText(kEntry), "上海");
    EXPECT_THROW(dialog.SetText(99, ""), std::exception);
    EXPECT_THROW(dialog.IsChecked(kGo), std::exception);
}

TEST_F(DialogTest, OnlyTheOperatorReachesTheHandlers) {
    dialog.SetItems(kChoice, {"上海", "深圳"});
    dialog.Select(kChoice, 1);
    dialog.SetChecked(kTick, true);
    dialog.Enable(kGo, false);
    person.Click(dialog, kGo);
    EXPECT_THAT(dialog.calls, IsEmpty());

    dialog.Enable(kGo, true);
    person.Click(dialog, kGo);
    person.Click(dialog, kTick);
    person.Select(dialog, kChoice, 0);
    EXPECT_THAT(dialog.calls, ElementsAre(kGo, kTick, kChoice));
    EXPECT_FALSE(dialog.IsChecked(kTick));
    EXPECT_EQ(dialog.GetText(kChoice), "上海");
}

TEST_F(DialogTest, AWheelOverAClosedListChoosesNothing) {
    dialog.SetItems(kChoice, {"上海", "深圳"});
    dialog.Show();
    person.TurnWheel(dialog, kChoice);
    EXPECT_EQ(dialog.GetText(kChoice), "上海");
    EXPECT_THAT(dialog.calls, IsEmpty());
}

TEST_F(DialogTest, KeysGoToThePagesDefaultButtonElseToTheWindow) {
    NotingDialog plain;
    NotingDialog withDefault(kDefault);
    dialog.AddPage(kPages, "一", plain);
    dialog.AddPage(kPages, "二", withDefault);
    dialog.Show();
    person.Type(plain, kEntry, "1");
    person.Press(dialog, Key::kEnter);
    EXPECT_THAT(dialog.calls, ElementsAre(kOk));

    person.Select(dialog, kPages, 1);
    EXPECT_FALSE(plain.IsVisible());
    person.Type(withDefault, kEntry, "1");
    person.Press(dialog, Key::kEnter);
    person.Press(dialog, Key::kEscape);
    person.ClickCloseBox(dialog);
    EXPECT_THAT(plain.calls, IsEmpty());
    EXPECT_THAT(withDefault.calls, ElementsAre(kGo));
    EXPECT_THAT(dialog.calls, ElementsAre(kOk, kCancel, kCancel));
    EXPECT_TRUE(dialog.IsVisible());
}

TEST_F(DialogTest, WindowsOfTwoProgramsStandBesideEachOther) {
    NotingDialog other;
    for (const auto& [window, side] : {std::pair(&dialog, "left"), {&other, "right"}}) {
        setenv(common::kSideBySideVariable, side, 1);
        window->Show();
    }
    unsetenv(common::kSideBySideVariable);
    const Rect left = person.GetPlace(dialog), right = person.GetPlace(other);
    EXPECT_EQ(left.left, 0);
    EXPECT_LE(left.width, right.left);
    EXPECT_EQ(left.top, right.top);
}

TEST_F(DialogTest, AFunctionKeyComesOnceFromAnyWindow) {
    NotingDialog small(0, &dialog);
    int count = 0;
    person.application.WatchKeyUp(4, [&] { ++count; });
    for (NotingDialog* window : {&dialog, &small}) {
        window->Show();
        person.Type(*window, kEntry, "1");
        person.Press(*window, Key::kF4);
    }
    EXPECT_EQ(count, 2);
    person.application.WatchKeyUp(4, {});
    person.Press(dialog, Key::kF4);
    EXPECT_EQ(count, 2);
}

TEST_F(DialogTest, TimersTickUntilTheyAreKilled) {
    std::vector<int> ticks;
    dialog.onTimer = [&](int timer) {
        ticks.push_back(timer);
        if (timer == 2) return person.application.Quit();
        if (ticks.size() < 3) return;
        dialog.KillTimer(1);
        dialog.SetTimer(2, 20);
    };
    dialog.SetTimer(1, 1);
    person.application.Run();
    EXPECT_THAT(ticks, ElementsAre(1, 1, 1, 2));
}

TEST_F(DialogTest, PostedCallsRunInOrderOnTheWindowsThread) {
    const Mailbox mailbox = dialog.GetMailbox();
    std::vector<int> calls;
    std::thread([&] {
        EXPECT_FALSE(mailbox.IsOwnThread());
        for (int i = 1; i <= 3; ++i) mailbox.Post([&, i] { calls.push_back(mailbox.IsOwnThread() ? i : 0); });
    }).join();
    EXPECT_THAT(calls, IsEmpty());
    person.Settle();
    EXPECT_THAT(calls, ElementsAre(1, 2, 3));
}

TEST_F(DialogTest, CallsForADialogThatHasGoneAreDropped) {
    auto gone = std::make_unique<NotingDialog>();
    const Mailbox mailbox = gone->GetMailbox();
    const auto call = [] { ADD_FAILURE(); };
    mailbox.Post(call);
    std::jthread poster([&] {
        for (int i = 0; i < 2000; ++i) mailbox.Post(call);
    });
    gone.reset();
    poster.join();
    mailbox.Post(call);
    person.Settle();
}

TEST_F(DialogTest, APictureShowsTheTexts) {
    const TestFolder folder;
    const auto pictureWith = [&](std::string_view text) {
        dialog.SetText(kText, text);
        EXPECT_TRUE(dialog.SavePng("a.png"));
        std::string png;
        ReadFile("a.png", png);
        return png;
    };
    // Without a font that has them, both would be the same two boxes.
    EXPECT_TRUE(pictureWith("上海") != pictureWith("深圳"));
    EXPECT_EQ(pictureWith("").substr(1, 3), "PNG");
    EXPECT_FALSE(dialog.SavePng("missing\\a.png"));
}

}  // namespace
}  // namespace platform
