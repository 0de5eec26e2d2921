#include "common/calendar.h"

#include <gtest/gtest.h>

namespace common {
namespace {

TEST(Calendar, EveryDayFollowsTheOneBefore) {
    int32_t number = DayNumber(1600, 1, 1);
    EXPECT_EQ(WeekDay(number), 6);
    for (int year = 1600; year <= 2400; ++year) {
        for (int month = 1; month <= 12; ++month) {
            for (int day = 1; day <= DaysInMonth(year, month); ++day, ++number) {
                ASSERT_EQ(DayNumber(year, month, day), number);
                ASSERT_EQ(DateOfDayNumber(number).Date8(), year * 10000 + month * 100 + day);
            }
        }
    }
    EXPECT_EQ(DayNumber(1970, 1, 1), 0);
    EXPECT_EQ(WeekDay(DayNumber(2024, 3, 5)), 2);
}

TEST(Calendar, KnowsMonths) {
    EXPECT_EQ(DaysInMonth(2000, 2), 29);
    EXPECT_EQ(DaysInMonth(2100, 2), 28);
    EXPECT_EQ(DaysInMonth(2024, 0), 0);
    EXPECT_EQ(DaysInMonth(2024, 13), 0);
}

TEST(Calendar, KnowsTimesOfTheDay) {
    for (const int time : {0, 93000, 235959}) EXPECT_TRUE(IsTimeOfDay(time)) << time;
    for (const int time : {-1, 93060, 96000, 240000}) EXPECT_FALSE(IsTimeOfDay(time)) << time;
}

TEST(Calendar, SecondsAreThoseOfChina) {
    EXPECT_EQ(SecondsOf({1970, 1, 1, 8, 0, 0}), 0);
    EXPECT_EQ(SecondsOf({2024, 3, 5, 9, 30, 0}), 1709602200);
    EXPECT_EQ(SecondsOf({2023, 14, 34, 9, 30, 0}), 1709602200);
    EXPECT_EQ(SecondsOf({2024, 0, 5, 0, 0, 0}), SecondsOf({2023, 12, 5, 0, 0, 0}));
    for (const int year : {-63510, 1969, 2039, 67562}) EXPECT_EQ(Seconds32Of({year, 1, 1}), -1) << year;

    const CalendarTime time = TimeOfSeconds(1709602200);
    EXPECT_EQ(time.Date8(), 20240305);
    EXPECT_EQ(time.Time6(), 93000);
    EXPECT_EQ(time.MinuteOfDay(), 570);
    EXPECT_EQ(TimeOfSeconds(-8 * 3600 - 1).Date8(), 19691231);
    EXPECT_EQ(TimeOfSeconds(-8 * 3600 - 1).Time6(), 235959);
}

}  // namespace
}  // namespace common
