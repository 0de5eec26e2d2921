// For tests: a terminal behind its start, in an empty data root, with the sample's fonts, two small markets
// and a network node as its user. The clock stands at 10:00.
#pragma once

#include <gmock/gmock.h>

#include "platform/screen/test_screen.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/draw/test_colours.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/tables/test_tables.h"
#include "terminal/core/terminal.h"

namespace terminal {

// Stands for any screen.
class EmptyPage : public Page {
public:
    explicit EmptyPage(Terminal&) {}
    void Enter(Entry) override {}
    void Draw(Due) override {}
};

class TerminalTest : public ::testing::Test {
protected:
    TerminalTest() {
        EXPECT_TRUE(terminal.fonts.LoadFonts(SAMPLE_ROOT "/SYSCFG/FONT/", 7));
        session.user.mode = LoginMode::kNetNode;
        session.user.name = "NODE";
        session.today = session.systemDate = kTestDate;
        config = TestConfig();
        MakeMainland(tables);
        SetScreens({});
    }

    // The others are empty.
    void SetScreens(std::vector<ScreenEntry> screens) {
        for (int id = 0; id <= static_cast<int>(ScreenId::kStockNews); ++id)
            if (!std::ranges::count(screens, static_cast<ScreenId>(id), &ScreenEntry::id))
                screens.push_back({static_cast<ScreenId>(id), Make<EmptyPage>});
        terminal.dispatcher.SetScreens(std::move(screens));
    }

    const TestRoot root;
    platform::ManualClock clock{{2024, 3, 5, 10, 0, 0}};
    platform::TestScreen screen;
    Terminal terminal{screen};
    Session& session = terminal.session;
    common::UserConfig& config = terminal.settings.config;
    QuoteTables& tables = terminal.tables;
    ScreenContext& context = terminal.context;
};

}  // namespace terminal
