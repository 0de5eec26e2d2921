#include "sample/data_root/data_root.h"

#include <gtest/gtest.h>

#include "common/datatree/file_names.h"
#include "common/datatree/history_files.h"
#include "platform/clock.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "sample/day/hk_listing.h"
#include "sample/day/listing.h"

namespace sample {
namespace {

using platform::PutFile;
using platform::ReadWhole;

TEST(DataRoot, GivesOneWeekdayAfterTheOtherFromTodayOn) {
    const std::pair<common::CalendarTime, std::array<int, 3>> kCases[] = {
        {{2024, 2, 29, 23, 59}, {20240229, 20240301, 20240304}},
        {{2024, 12, 28}, {20241230, 20241231, 20250101}},
        {{2024, 6, 30}, {20240701, 20240702, 20240703}}};
    for (const auto& [today, dates] : kCases) {
        const platform::TestFolder folder;
        platform::ManualClock clock(today);
        for (const int date : dates) {
            EXPECT_EQ(DataRoot(".", {}).TakeNextDate(), date);
            clock.SetTime({2030, 1, 1});
        }
    }
}

// Amounts and volumes fit the prices, also before an ex-rights event.
TEST(DataRoot, APastDaysMeanPriceLiesBetweenItsLowestAndItsHighest) {
    // A day's amount is the sum of many rounded ones.
    constexpr double kRounding = 5;
    const platform::TestFolder folder;
    DataRoot(".", MakeListing()).TakeNextDate();
    std::vector<std::pair<int, std::string>> shares;
    for (const Security& security : MakeListing())
        if (security.kind == Kind::kAShare) shares.emplace_back(security.market, security.code);
    for (const HkSecurity& security : MakeHkListing())
        if (security.IsShare()) shares.emplace_back(kHongKong, security.code);
    for (const auto& [market, code] : shares) {
        const std::string days = ReadWhole(common::SecurityFilePath(common::kDayLineFiles, market, code));
        EXPECT_GT(days.size(), 250 * sizeof(common::DayLineRecord)) << code;
        for (common::ByteReader reader(common::BytesOf(days)); reader.Left() > 0;) {
            const auto day = reader.Read<common::DayLineRecord>();
            const auto amountAt = [&](uint32_t price) { return price / kYuan * day.volume * kHkLot / 1000; };
            ASSERT_GT(day.amount, amountAt(day.low) - kRounding) << code << ' ' << int{day.key};
            ASSERT_LT(day.amount, amountAt(day.high) + kRounding) << code << ' ' << int{day.key};
        }
    }
}

TEST(DataRoot, KeepsItsUsersChangesAndMakesUpForWhatIsGone) {
    const platform::TestFolder folder;
    DataRoot("新的/root", {}).TakeNextDate();
    EXPECT_TRUE(std::filesystem::exists("sysdata/USER/USERSYS.DAT"));
    EXPECT_FALSE(std::filesystem::exists("SYSDATA"));
    EXPECT_EQ(std::filesystem::status("L2MDX/l2mdx.ini").permissions(), std::filesystem::perms{0600});

    PutFile("L2MDX/l2mdx.ini", "mine");
    platform::DeleteFile("L2MDX/cfg/rukkind.cfg");
    DataRoot(".", {});
    EXPECT_EQ(ReadWhole("L2MDX/l2mdx.ini"), "mine");
    EXPECT_TRUE(platform::Exists("L2MDX/cfg/rukkind.cfg"));
}

TEST(DataRoot, GivesTheExchangesFilesOfAnOldRootTheirNamesOfToday) {
    const platform::TestFolder folder;
    DataRoot("root", {}).TakeNextDate();
    PutFile("L2MDX/zvdrv.ini", "[Path]\r\nMKTDT=../exchange/mktdt03.txt\r\nSJSXX=mine\r\n");
    PutFile("exchange/mktdt03.txt", "closes");
    DataRoot(".", {});
    EXPECT_EQ(ReadWhole("exchange/mktdt00.txt"), "closes");
    const auto pathOf = [](const char* key) {
        return transcoder::ReadSetting("L2MDX/zvdrv.ini", "Path", key);
    };
    EXPECT_EQ(pathOf("MKTDT"), "../exchange/mktdt00.txt");
    EXPECT_EQ(pathOf("MKTDT02"), "../exchange/mktdt02.txt");
    EXPECT_EQ(pathOf("SJSXX"), "mine");
}

TEST(DataRoot, LeavesOthersFilesAndARunningDayAlone) {
    const platform::TestFolder folder;
    PutFile("office/.profile", "");
    EXPECT_THROW(DataRoot("office", {}), std::runtime_error);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator("."), {}), 1);

    const DataRoot running("../sample", {});
    EXPECT_THROW(DataRoot(".", {}), std::runtime_error);
}

}  // namespace
}  // namespace sample
