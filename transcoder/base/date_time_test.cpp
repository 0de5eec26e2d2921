#include "transcoder/base/date_time.h"

#include <gtest/gtest.h>

#include "platform/clock.h"

namespace transcoder {
namespace {

constexpr const char* kInvalidText = "无效时间日期";

TEST(MDateTime, ReadsAndPrintsChinaTime) {
    const MDateTime time(20240305, 93000);
    EXPECT_EQ(time.GetSeconds(), 1709602200);
    EXPECT_EQ(time, MDateTime(2024, 3, 5, 9, 30, 0));
    EXPECT_EQ(time.GetDate8(), 20240305);
    EXPECT_EQ(time.GetTime6(), 93000);
    EXPECT_EQ(time.GetMinuteOfDay(), 570);
    EXPECT_EQ(time.GetWeekDay(), 2);
    EXPECT_EQ(time.GetYearDay(), 64);
    EXPECT_EQ(time.FormatDate(), "2024-3-5");
    EXPECT_EQ(time.FormatTime(), "9:30:0");
    EXPECT_EQ(time.FormatDateTime(), "2024-03-05 09:30:00");

    uint16_t year, month, day, hour, minute, second;
    time.DecodeDate(year, month, day);
    time.DecodeTime(hour, minute, second);
    EXPECT_EQ(MDateTime(year, month, day, hour, minute, second), time);
}

TEST(MDateTime, EveryNegativeTimeIsInvalid) {
    EXPECT_EQ(MDateTime::FromTime(8, 0, 0).GetSeconds(), 0);
    const MDateTime invalid[] = {
        MDateTime(-1),          MDateTime(-100),           MDateTime::FromTime(7, 59, 59), MDateTime(0, 0),
        MDateTime(20380120, 0), MDateTime(4294967295u, 0), MDateTime(1) - MDateTime(2),
    };
    for (const MDateTime& time : invalid) {
        EXPECT_LT(time.GetSeconds(), 0);
        EXPECT_EQ(time.GetDate8(), 0);
        EXPECT_EQ(time.GetTime6(), 0);
        EXPECT_EQ(time.GetMinuteOfDay(), 0);
        EXPECT_EQ(time.GetWeekDay(), kInvalidTime);
        EXPECT_EQ(time.GetYearDay(), kInvalidTime);
        EXPECT_EQ(time.FormatDate(), kInvalidText);
        EXPECT_EQ(time.FormatTime(), kInvalidText);
        EXPECT_EQ(time.FormatDateTime(), kInvalidText);
    }
}

TEST(MDateTime, ParsesWhatTheTextSupplies) {
    const struct {
        const char* text;
        int32_t seconds;
    } cases[] = {
        {"2024-03-05 09:30:00", 1709602200},      {"2024-3-5 9:30", 1709602200},
        {"2024-03-05", 1709602200 - 570 * 60},    {"", -1},
        {"2147483647-2147483647-2147483647", -1},
    };
    MDateTime time;
    for (const auto& [text, seconds] : cases) {
        EXPECT_EQ(time.ParseDateTime(text), seconds) << text;
        EXPECT_EQ(time.GetSeconds(), seconds) << text;
    }
}

TEST(MDateTime, CountsFromTheClock) {
    platform::ManualClock clock({2024, 3, 5, 9, 30, 0});
    const MDateTime start = MDateTime::Now();
    EXPECT_EQ(start, MDateTime(20240305, 93000));
    clock.Advance(90061000);
    EXPECT_EQ(start.SecondsSince(), 90061);
    EXPECT_EQ(start.FormatElapsed(), "25:1:1");
    EXPECT_EQ(MDateTime().SetNow(), (start + 90061).GetSeconds());
}

TEST(MCounter, CountsAcrossTheWrap) {
    platform::ManualClock clock({2024, 3, 5, 9, 30, 0});
    // Up to a moment shortly before the 32-bit count begins anew.
    clock.Advance(0xFFFFFFFF - MCounter::GetTickCount() - 295);
    MCounter counter;
    EXPECT_TRUE(counter.IsClear());
    EXPECT_EQ(counter.Start(), 0xFFFFFFFF - 295);
    EXPECT_FALSE(counter.IsClear());
    clock.Advance(596);
    EXPECT_EQ(MCounter::GetTickCount(), 300u);
    EXPECT_EQ(counter.GetElapsed(), 596u);
    clock.Advance(3723000 - 596);
    EXPECT_EQ(counter.FormatElapsed(), "1:2:3");
}

}  // namespace
}  // namespace transcoder
