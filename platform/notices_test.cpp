#include "platform/notices.h"

#include <gtest/gtest.h>

#include "platform/test_reports.h"

namespace platform {
namespace {

struct Window : Notices {
    void Beep(int frequency, int) override { frequencies.push_back(frequency); }
    void ShowMessage(std::string_view, std::string_view text) override { texts.emplace_back(text); }
    std::vector<int> frequencies;
    std::vector<std::string> texts;
};

TEST(Notices, GoToTheWindowOrTheReport) {
    TestReports reports;
    Window window;
    SetNotices(&window);
    Beep(800, 100);
    ShowMessage("Error", "disk full");
    EXPECT_EQ(window.frequencies, std::vector{800});
    EXPECT_EQ(window.texts, std::vector<std::string>{"disk full"});
    EXPECT_EQ(reports.Take(), "");

    SetNotices(nullptr);
    Beep(800, 100);
    ShowMessage("Error", "disk full");
    EXPECT_EQ(reports.Take(), "Error: disk full\n");
    EXPECT_EQ(window.texts.size(), 1u);
}

}  // namespace
}  // namespace platform
