#include "terminal/screens.h"

#include <set>

#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using ScreensTest = TerminalTest;

TEST_F(ScreensTest, EveryScreenThatACodeLeadsToIsListed) {
    std::set<ScreenId> wanted;
    for (ScreenCode item = 0; item <= 0xFFFF; ++item)
        for (const ScreenCode code : {item << 16, item << 16 | 0x0100})
            if (const auto id = FindScreen(terminal, code)) wanted.insert(*id);
    std::set<ScreenId> listed;
    for (const ScreenEntry& entry : ListScreens(terminal)) EXPECT_TRUE(listed.insert(entry.id).second);
    EXPECT_THAT(listed, ::testing::IsSupersetOf(wanted));
    EXPECT_GE(wanted.size(), static_cast<size_t>(ScreenId::kStockNews));
}

}  // namespace
}  // namespace terminal
