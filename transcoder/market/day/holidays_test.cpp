#include "transcoder/market/day/holidays.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

struct Holidays : testing::Test, platform::TestFolder, TestLogs {};

TEST_F(Holidays, AreWeekendsAndTheListedDaysOfTheMarket) {
    PutFile("root\\System\\Cfg\\HOLIDAY.INI", "[2024]\r\n06=,03, 7,,10,\r\n7=4\r\n[HKSE.2024]\r\n06=4\r\n");
    struct Case {
        int market;
        common::CalendarTime date;
        bool isHoliday;
    };
    for (const Case& test : {Case{kShanghai, {2024, 6, 3}, true},
                             {kShenzhen, {2024, 6, 7}, true},
                             {kShanghai, {2024, 6, 4}, false},
                             {kShanghai, {2024, 7, 3}, false},
                             {kShanghai, {2024, 7, 4}, true},
                             {kHongKong, {2024, 6, 4}, true},
                             {kHongKong, {2024, 6, 3}, false},
                             {kHongKong, {2024, 6, 8}, true}})
        EXPECT_EQ(IsMarketHoliday("root", test.market, test.date), test.isHoliday)
            << test.market << " " << test.date.Date8();
    EXPECT_EQ(GetPrevTradingDay("root", kShanghai, {2024, 6, 11}).Date8(), 20240606);
    EXPECT_EQ(Errors(), "");

    EXPECT_FALSE(IsMarketHoliday("root", kHongKong, {2025, 6, 4}));
    EXPECT_THAT(Errors(), testing::HasSubstr("未发现[hkse.2025]段"));
}

TEST_F(Holidays, WhatIsNoDayIsNamed) {
    for (const char* days : {"4，5", "4 5", "4-7", "元旦", "35"}) {
        PutFile("system/cfg/holiday.ini", common::Format("[2024]\r\n06=3,%s\r\n", days));
        EXPECT_TRUE(IsMarketHoliday(".", kShanghai, {2024, 6, 3}));
        EXPECT_THAT(Errors(), testing::HasSubstr(common::Format("[2024]段[06]的[%s]不是日期", days)));
    }
}

TEST_F(Holidays, WithoutAFileOnlyWeekendsCount) {
    EXPECT_TRUE(IsMarketHoliday(".", kShanghai, {2024, 6, 9}));
    EXPECT_EQ(Errors(), "");
    EXPECT_EQ(GetPrevTradingDay(".", kShanghai, {2024, 1, 1}).Date8(), 20231229);
    EXPECT_THAT(Errors(), testing::HasSubstr("[上海]市场读取节假日文件[.\\system\\cfg\\holiday.ini]不存在"));
}

}  // namespace
}  // namespace transcoder
