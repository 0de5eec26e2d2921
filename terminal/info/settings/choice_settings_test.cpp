#include "terminal/info/settings/choice_settings.h"

#include "terminal/info/settings/test_settings.h"

namespace terminal {
namespace {

TEST_F(SettingsTest, ChoicesBeginWithTheOneThatIsSet) {
    const struct {
        const char* keys;
        bool isFixed;
        int indicator;
    } cases[] = {{"Up End", false, 0},          {"End", false, 0},
                 {"Right End", false, 0},       {"Down End", true, 0},
                 {"Right Right End", true, 36}, {"Right Left End", true, 18},
                 {"Left Left Up End", false, 0}};
    for (const auto& [keys, isFixed, indicator] : cases) {
        Press("8 Enter");
        Press(keys);
        EXPECT_EQ(terminal.settings.isStartupIndicatorFixed, isFixed) << keys;
        EXPECT_EQ(Stored().startupIndicator, indicator) << keys;
    }

    Press("6 Enter");
    EXPECT_EQ(Row(100, 24), "第一频道");
    EXPECT_EQ(Row(128, 24), "第二频道");
    Press("Up End");
    EXPECT_EQ(config.infoChannel, kNoInfoChannel);
    EXPECT_EQ(terminal.infoMenus.featured.title, "特色资讯");
    Press("6 Enter Down End");
    EXPECT_EQ(config.infoChannel, 0);
}

}  // namespace
}  // namespace terminal
