#include "common/packed_date.h"

#include <gtest/gtest.h>

namespace common {
namespace {

PackedDateTime Day(int32_t date) { return PackDateTime(date, 930); }

TEST(PackedDate, HasItsFieldsInOrderOfTime) {
    EXPECT_EQ(Day(20240305), 2024u << 20 | 3 << 16 | 5 << 11 | 9 << 6 | 30);
    EXPECT_EQ(PackedToDate(Day(20240305)), 20240305);
    EXPECT_EQ(PackedToMonthDayTime(Day(20241231)), 12310930);
    EXPECT_EQ(PackedToMonthDayTime(PackDateTime(20240305, 2575)), 3050115);
    EXPECT_EQ(PackDateTime(20241305, 930), 9u << 6 | 30);
}

TEST(PackedDate, SplitsOnlyDates) {
    uint16_t year = 1, month = 1, day = 1;
    EXPECT_TRUE(SplitDate(20240305, year, month, day));
    EXPECT_EQ(year * 10000 + month * 100 + day, 20240305);
    EXPECT_FALSE(SplitDate(20240332, year, month, day));
    EXPECT_EQ(day, 32);
    for (const int32_t date : {-20240305, 9999, 100000000}) {
        EXPECT_FALSE(SplitDate(date, year, month, day));
        EXPECT_EQ(year + month + day, 0) << date;
    }
}

TEST(PackedDate, StepsByDays) {
    const struct {
        int32_t day;
        int32_t next;
    } cases[] = {
        {20240228, 20240229}, {20240229, 20240301}, {20230228, 20230301},
        {21000228, 21000301}, {20241231, 20250101}, {20240430, 20240501},
    };
    for (const auto& [day, next] : cases) {
        EXPECT_EQ(NextPackedDay(Day(day)), Day(next));
        EXPECT_EQ(PrevPackedDay(Day(next)), Day(day));
    }
}

TEST(PackedDate, WeeksEndOnSaturday) {
    EXPECT_EQ(GetPackedWeekDay(Day(20240101)), 1);
    EXPECT_EQ(GetPackedWeekEnd(Day(20241229)), Day(20250104));
    EXPECT_EQ(GetPackedWeekEnd(Day(20250104)), Day(20250104));
    EXPECT_TRUE(IsSamePackedWeek(Day(20241229), PackDateTime(20250104, 1500)));
    EXPECT_FALSE(IsSamePackedWeek(Day(20250104), Day(20250105)));
}

TEST(PackedDate, Compares) {
    const PackedDateTime morning = PackDateTime(20240305, 930);
    const PackedDateTime evening = PackDateTime(20240305, 1500);
    const PackedDateTime later = PackDateTime(20240401, 900);
    EXPECT_TRUE(IsSamePackedDay(morning, evening));
    EXPECT_EQ(ComparePackedDate(morning, evening), 0);
    EXPECT_EQ(ComparePackedDateTime(morning, evening), -1);
    EXPECT_EQ(ComparePackedDate(later, evening), 1);
    EXPECT_TRUE(IsSamePackedMonth(morning, Day(20240331)));
    EXPECT_FALSE(IsSamePackedMonth(morning, later));
    EXPECT_FALSE(IsSamePackedMonth(morning, Day(20230305)));
}

}  // namespace
}  // namespace common
