#include "terminal/core/base/site_settings.h"

#include <gmock/gmock.h>

#include "platform/test_reports.h"
#include "terminal/core/base/test_root.h"

namespace terminal {
namespace {

using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Not;

class SiteSettingsTest : public ::testing::Test {
protected:
    static SiteSettings Read(const std::string& text) {
        PutFile(ConfigPath("SITE.INI"), text);
        return ReadSiteSettings();
    }

    const TestRoot root;
    platform::TestReports reports;
};

TEST_F(SiteSettingsTest, ReadsEachValueFromItsSection) {
    const SiteSettings site = Read(
        "\xEF\xBB\xBF[site]\r\nproducttitle = 行 情 \r\nBroadcastKey=01020304a5b6c7d8\r\nSiteNumber=1\r\n"
        "[ACCOUNTS]\nAnonymousAccount=\n;AnonymousAccount=x\nNodePassword=[a]=b;c\n"
        "[USERS]\nSiteKey=00000000000000FF\nSiteNumber=4294967295\n"
        "[MAINTENANCE]\nWeekdays=1, 2,3,4,5,6,65535\nConstant=8");
    EXPECT_EQ(site.productTitle, "行 情");
    EXPECT_THAT(site.broadcastKey, ElementsAre(1, 2, 3, 4, 0xA5, 0xB6, 0xC7, 0xD8));
    EXPECT_EQ(site.anonymousAccount, "trilk");
    EXPECT_EQ(site.nodePassword, "[a]=b;c");
    EXPECT_EQ(site.siteKey[7], 0xFF);
    EXPECT_EQ(site.siteNumber, 4294967295u);
    ASSERT_TRUE(site.maintenance);
    EXPECT_THAT(site.maintenance->weekdays, ElementsAre(1, 2, 3, 4, 5, 6, 65535));
    EXPECT_EQ(site.maintenance->constant, 8);
    EXPECT_EQ(reports.Take(), "");
}

TEST_F(SiteSettingsTest, TellsOfAFileThatCannotBeReadButNotOfAMissingOne) {
    EXPECT_EQ(ReadSiteSettings().nodePassword, "");
    EXPECT_EQ(reports.Take(), "");

    platform::CreateFolders(ConfigPath("SITE.INI"));
    ReadSiteSettings();
    EXPECT_THAT(reports.Take(), HasSubstr("SITE.INI"));
}

TEST_F(SiteSettingsTest, NamesABadValueWithoutShowingOrUsingIt) {
    const struct {
        std::string before, key, value;
    } cases[] = {
        {"[SITE]\n", "BroadcastKey", "01020304a5b6c7d"},
        {"[ACCOUNTS]\n", "AnonymousAccount", "USER1\\a"},
        {"[USERS]\n", "SiteNumber", "12x"},
        {"[MAINTENANCE]\nConstant=1\n", "Weekdays", "1,2,3,4,5,6"},
        {"[MAINTENANCE]\nWeekdays=1,2,3,4,5,6,7\n", "Constant", "65536"},
    };
    for (const auto& [before, key, value] : cases) {
        const SiteSettings site = Read(before + key + '=' + value);
        EXPECT_THAT(reports.Take(), AllOf(HasSubstr(key), Not(HasSubstr(value))));
        EXPECT_EQ(site.broadcastKey, common::ScrambleKey{});
        EXPECT_EQ(site.anonymousAccount, "trilk");
        EXPECT_EQ(site.siteNumber, 0u);
        EXPECT_FALSE(site.maintenance) << key;
    }
}

TEST(MaintenanceCode, IsComputedInSixteenBitsAndOnlyFromConstants) {
    SiteSettings site;
    const common::CalendarTime tuesday{2024, 3, 5};
    // What constants of zero would give.
    EXPECT_FALSE(site.IsMaintenanceCode(419, tuesday));

    site.maintenance = {{0, 0, 65000, 0, 0, 0, 0}, 1000};
    // 65000 + 1488 / 5 + 1003 x 5 - 65536
    EXPECT_TRUE(site.IsMaintenanceCode(4776, tuesday));
    EXPECT_FALSE(site.IsMaintenanceCode(4776, {2024, 3, 12}));
}

}  // namespace
}  // namespace terminal
