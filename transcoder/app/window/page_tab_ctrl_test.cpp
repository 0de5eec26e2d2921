#include "transcoder/app/window/page_tab_ctrl.h"

#include <gtest/gtest.h>

#include <deque>

#include "platform/dialog/test_operator.h"
#include "transcoder/app/window/page.h"

namespace transcoder {
namespace {

TEST(PageTabCtrl, ShowsOneOfUpToSixteenPages) {
    const platform::TestOperator person;
    platform::Dialog window(PageForm({{platform::ControlKind::kTabs, 1, "", {0, 0, 100, 100}}}));
    CPageTabCtrl tabs(window, 1);
    std::deque<platform::Dialog> pages;
    for (int i = 0; i <= 16; ++i) EXPECT_EQ(tabs.AddPage("页", pages.emplace_back(PageForm({}))), i < 16);
    tabs.CreatePages();
    window.Show();

    for (const auto& [index, result] : {std::pair(15, 0), {15, 15}, {16, -1}, {-1, -1}}) {
        EXPECT_EQ(tabs.SelectPage(index), result);
        EXPECT_EQ(tabs.GetCurSel(), 15);
        EXPECT_TRUE(pages[15].IsVisible() && !pages[0].IsVisible());
    }
}

}  // namespace
}  // namespace transcoder
