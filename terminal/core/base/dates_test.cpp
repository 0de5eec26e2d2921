#include "terminal/core/base/dates.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(Dates, AreValidFrom1990OnWhenTheCalendarHasThem) {
    for (const int32_t date : {19900101, 20240229, 20000229, 99991231})
        EXPECT_TRUE(IsValidDate(date)) << date;
    for (const int32_t date : {19891231, 20230229, 21000229, 20240431, 20241301, 20240100, 100000101, 0, -1})
        EXPECT_FALSE(IsValidDate(date)) << date;
}

TEST(Dates, StepBackOverMonthsAndYearsButNotBeyond1990) {
    const struct {
        int32_t date, days, expected;
    } cases[] = {{20240301, 2, 20240228},         {20240101, 1, 20231231},  {20240305, 366, 20230305},
                 {20240305, 0, 20240305},         {20240305, -3, 20240305}, {19900101, 1, 19900101},
                 {20240305, INT32_MAX, 19900101}, {19000301, 1, 0},         {20230229, 0, 0}};
    for (const auto& [date, days, expected] : cases)
        EXPECT_EQ(DaysBack(date, days), expected) << date << " - " << days;
    EXPECT_EQ(PreviousDay(20000301), 20000229);
}

TEST(Dates, AreFormattedWithLeadingZerosOrNotAtAll) {
    EXPECT_EQ(FormatDate(10305), "00010305");
    EXPECT_EQ(FormatTime(93000), "09:30:00");
    EXPECT_EQ(FormatDate(9999) + FormatDate(100000000) + FormatTime(9999) + FormatTime(1000000), "");
}

TEST(Dates, OfBondsAreCountedWithoutLeapDays) {
    const struct {
        int32_t from, to;
        std::optional<int> days;
    } cases[] = {{20230131, 20230301, 29},
                 {20240229, 20240301, 1},
                 {20240228, 20240229, 0},
                 {20231215, 20260115, 2 * 365 + 31},
                 {20240305, 21240305, 100 * 365},
                 {20240301, 20240228, std::nullopt},
                 {20240229, 20240228, std::nullopt},
                 {20240230, 20240301, std::nullopt},
                 {20240301, 20240431, std::nullopt},
                 {0, 20240301, std::nullopt}};
    for (const auto& [from, to, days] : cases)
        EXPECT_EQ(DateToDayCount(common::PackDateTime(from, 1500), common::PackDateTime(to, 930)), days)
            << from << " to " << to;
}

}  // namespace
}  // namespace terminal
