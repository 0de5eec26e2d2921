#include "platform/notices.h"

#include <gtest/gtest.h>

#include "platform/report.h"

namespace platform {
namespace {

std::string reported;

struct Window : Notices {
    void Beep(int frequency, int) override { frequencies.push_back(frequency); }
    void ShowMessage(std::string_view, std::string_view text) override { texts.emplace_back(text); }
    std::vector<int> frequencies;
    std::vector<std::string> texts;
};

TEST(Notices, GoToTheWindowOrTheReport) {
    SetReportHook([](Severity, std::string_view text) { reported = text; });
    Window window;
    SetNotices(&window);
    Beep(800, 100);
    ShowMessage("Error", "disk full");
    EXPECT_EQ(window.frequencies, std::vector{800});
    EXPECT_EQ(window.texts, std::vector<std::string>{"disk full"});
    EXPECT_EQ(reported, "");

    SetNotices(nullptr);
    Beep(800, 100);
    ShowMessage("Error", "disk full");
    EXPECT_EQ(reported, "Error: disk full");
    EXPECT_EQ(window.texts.size(), 1u);
    SetReportHook(nullptr);
}

}  // namespace
}  // namespace platform
