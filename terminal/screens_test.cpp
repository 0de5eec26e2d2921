#include "terminal/screens.h"

#include <set>

#include "terminal/core/menus/test_keys.h"

namespace terminal {
namespace {

using ScreensTest = KeysTest;

TEST_F(ScreensTest, CodesLeadToEachListedScreenAndToNoOther) {
    BringReports();
    std::set<ScreenId> wanted;
    for (ScreenCode item = 0; item <= 0xFFFF; ++item)
        for (const ScreenCode code : {item << 16, item << 16 | 0x0100})
            if (const auto id = FindScreen(terminal, code)) wanted.insert(*id);
    std::set<ScreenId> listed;
    for (const ScreenEntry& entry : ListScreens(terminal)) EXPECT_TRUE(listed.insert(entry.id).second);
    EXPECT_EQ(listed, wanted);
}

}  // namespace
}  // namespace terminal
