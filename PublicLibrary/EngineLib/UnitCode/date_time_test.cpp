#include "PublicLibrary/EngineLib/UnitCode/date_time.h"

#include <gtest/gtest.h>

#include "platform/clock.h"

namespace engine {
namespace {

TEST(DateTime, IsParsedAndPrinted) {
    struct Case {
        Result (MDateTime::*parse)(const MString&);
        const char* text;
        const char* printed;
    };
    constexpr const char* kInvalid = "无效的日期或时间";
    for (const Case& item : {Case{&MDateTime::ParseDateTime, "2007-3-4 9:30:05", "2007-03-04 09:30:05"},
                             {&MDateTime::ParseDateTime, "2007-03-14", "2007-03-14 00:00:00"},
                             {&MDateTime::ParseDate, "2007-03-14 09:30:15", "2007-03-14 00:00:00"},
                             {&MDateTime::ParseDate, "today", kInvalid},
                             {&MDateTime::ParseTime, "09:30", "1970-01-01 09:30:00"},
                             {&MDateTime::ParseTime, "07:00:00", kInvalid}}) {
        MDateTime time;
        EXPECT_EQ((time.*item.parse)(item.text), item.printed == kInvalid ? kInvalidTime : kSuccess)
            << item.text;
        EXPECT_STREQ(time.FormatDateTime().GetBuffer(), item.printed);
    }
}

TEST(DateTime, HasFieldsOnlyWhenItIsValid) {
    const MDateTime time = MDateTime::FromDate(2007, 3, 15) - 1;
    EXPECT_EQ(time.GetDate8(), 20070314);
    EXPECT_EQ(time.GetTime6(), 235959);
    EXPECT_EQ(time.GetWeekDay(), 3);
    EXPECT_EQ(time.GetYearDay(), 72);

    const MDateTime invalid(-1);
    uint16_t year = 7, month, day;
    EXPECT_EQ(invalid.GetDate(year, month, day), kInvalidTime);
    EXPECT_EQ(year, 7);
    EXPECT_EQ(invalid.GetWeekDay(), Failure(0xA0000005));
    EXPECT_EQ(invalid.GetDate8(), 0);
}

TEST(DateTime, StopwatchesTellWhatHasPassed) {
    platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    const MDateTime start = MDateTime::Now();
    MCounter millis;
    millis.Start();
    MHighResTimer micros;
    micros.Start();
    clock.Advance(90'061'234);
    EXPECT_EQ(start.FormatElapsed(), "25:01:01");
    EXPECT_EQ(millis.FormatElapsed(), "90061[234]");
    EXPECT_EQ(micros.FormatElapsed(), "90061234[0]");
}

TEST(RateMeter, SettlesAtTheRateHoweverHigh) {
    platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    for (const uint32_t scale : {1, 1'000'000}) {
        MRateMeter meter(0);
        for (const uint32_t rate : {800, 960, 992}) {
            meter.Add(1000 * scale);
            clock.Advance(1000);
            EXPECT_EQ(meter.GetRate(), rate * scale);
        }
        clock.Advance(1000);
        EXPECT_EQ(meter.GetLastDelta(), 0u);
        EXPECT_EQ(meter.GetMaxRate(), 992 * scale);
        EXPECT_EQ(meter.SetPeriod(0), 20000u);
    }
}

}  // namespace
}  // namespace engine
