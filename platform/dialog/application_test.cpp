#include "platform/dialog/application.h"

#include <gmock/gmock.h>

#include <clocale>
#include <csignal>
#include <thread>

#include "platform/dialog/test_operator.h"
#include "platform/notices.h"
#include "platform/report.h"

namespace platform {
namespace {

using Answer = TestOperator::Answer;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

class ApplicationTest : public testing::Test {
protected:
    ApplicationTest() {
        reports.clear();
        SetReportHook([](Severity, std::string_view text) {
            if (!text.starts_with("Qt: ")) reports.emplace_back(text);
        });
    }
    ~ApplicationTest() override { SetReportHook(nullptr); }

    static inline std::vector<std::string> reports;
};

TEST_F(ApplicationTest, WithoutADisplayNothingWaitsAndAllIsReported) {
    for (const char* display : {"", ":4711"}) {
        setenv("DISPLAY", display, 1);
        reports.clear();
        const Application application("test");
        ShowMessageBox("错误", "一");
        std::thread([] { ShowMessage("错误", "二"); }).join();
        EXPECT_FALSE(AskYesNo("请确认", "三？"));
        EXPECT_THAT(reports, ElementsAre("错误: 一", "错误: 二", StartsWith("请确认: 三？")));
    }
}

TEST_F(ApplicationTest, NumbersKeepTheirFormInAnyLocale) {
    setenv("LC_ALL", "C.UTF-8", 1);
    const TestOperator person;
    EXPECT_STREQ(std::setlocale(LC_NUMERIC, nullptr), "C");
}

TEST_F(ApplicationTest, QuestionsGiveTheOperatorsAnswer) {
    TestOperator person;
    EXPECT_TRUE(AskYesNo("请确认", "一？"));
    person.answer = Answer::kNo;
    EXPECT_FALSE(AskYesNo("请确认", "二？"));
    EXPECT_THAT(person.TakeBoxes(), ElementsAre("请确认: 一？", "请确认: 二？"));
    EXPECT_THAT(reports, IsEmpty());
}

TEST_F(ApplicationTest, AMessageThatClosesByItselfIsReportedAtOnce) {
    TestOperator person;
    person.beforeAnswer = [] { EXPECT_THAT(reports, ElementsAre("错误: 一")); };
    ShowMessageBox("错误", "一", 60'000);
    person.beforeAnswer = {};
    person.answer = Answer::kNone;
    ShowMessageBox("错误", "二", 1);
    EXPECT_THAT(person.TakeBoxes(), ElementsAre("错误: 一", "错误: 二"));
    EXPECT_THAT(reports, ElementsAre("错误: 一", "错误: 二"));
}

TEST_F(ApplicationTest, NoticesNeverWaitDontPileUpAndArentLost) {
    {
        TestOperator person;
        std::thread([] {
            for (const char* text : {"一", "二"}) ShowMessage("错误", text);
        }).join();
        person.Settle();
        ShowMessage("错误", "三");
        person.Settle();
        EXPECT_THAT(person.TakeBoxes(), ElementsAre("错误: 一", "错误: 三"));
        ShowMessage("错误", "四");
    }
    EXPECT_THAT(reports, ElementsAre("错误: 二", "错误: 四"));
}

TEST_F(ApplicationTest, ASignalBeforeTheLoopEndsIt) {
    for (const int signal : {SIGTERM, SIGINT}) {
        for (const bool isSeenBefore : {false, true}) {
            TestOperator person;
            std::thread([&] { raise(signal); }).join();
            if (isSeenBefore) person.Settle();
            person.application.Run();
            EXPECT_FALSE(AskYesNo("请确认", "一？"));
            EXPECT_THAT(person.TakeBoxes(), IsEmpty());
        }
    }
}

TEST_F(ApplicationTest, ASignalClosesAnOpenQuestionWithNo) {
    TestOperator person;
    person.answer = Answer::kNone;
    person.beforeAnswer = [] { raise(SIGTERM); };
    const MailboxOwner mail;
    std::optional<bool> answer;
    mail.GetMailbox().Post([&] { answer = AskYesNo("请确认", "一？"); });
    person.application.Run();
    EXPECT_EQ(answer, false);
    EXPECT_THAT(person.TakeBoxes(), ElementsAre("请确认: 一？"));
    EXPECT_THAT(reports, ElementsAre(StartsWith("请确认: 一？")));
}

}  // namespace
}  // namespace platform
