#include "platform/clock.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "common/environment.h"
#include "platform/threads.h"

namespace platform {
namespace {

TEST(ManualClock, MovesOnlyByHandAndBySleep) {
    const uint64_t realTick = TickMillis();
    {
        ManualClock clock({2024, 3, 5, 9, 29, 59});
        const uint64_t tick = TickMillis();
        const auto check = [&](int time6, uint64_t passed) {
            EXPECT_EQ(WallTime().Time6(), time6);
            EXPECT_EQ(TickMillis() - tick, passed);
            EXPECT_EQ(TickMicros(), TickMillis() * 1000);
        };
        check(92959, 0);
        clock.Advance(1000);
        check(93000, 1000);
        EXPECT_TRUE(Sleep(3600 * 1000));
        check(103000, 3601 * 1000);
        clock.SetTime({2024, 3, 6, 15, 0, 0});
        check(150000, 3601 * 1000);
        EXPECT_EQ(WallTime().Date8(), 20240306);
    }
    EXPECT_LT(TickMillis() - realTick, 3600u * 1000);
    EXPECT_GT(WallTime().year, 2024);
}

// The setting is read once in a program, so that each case needs one of its own.
void ExpectInNewProgram(const std::string& setting, bool (*isRight)()) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    setenv(common::kClockVariable, setting.c_str(), 1);
    EXPECT_EXIT(std::exit(isRight() ? 0 : 1), testing::ExitedWithCode(0), "") << setting;
    unsetenv(common::kClockVariable);
}

TEST(Clock, RunsAtThePaceOfTheMadeDay) {
    // Ten real seconds ago it was 09:20:00; a minute passes each second.
    ExpectInNewProgram("20240305092000@" + std::to_string(TickMillis() - 10000) + "*60", [] {
        const int64_t wall = WallMillis();
        const uint64_t paced = PacedMillis();
        const uint64_t tick = TickMillis();
        const bool isStartRight = WallTime().Date8() == 20240305 && WallTime().Time6() >= 93000;
        Sleep(6000);
        const auto real = static_cast<int64_t>(TickMillis() - tick);
        return isStartRight && real >= 100 && WallMillis() - wall >= 6000 && PacedMillis() - paced >= 6000 &&
               WallMillis() - wall >= (real - 1) * 60 && RealMillis(60000) == 1000 && RealMillis(1) == 1 &&
               RealMillis(kForever) == kForever;
    });
}

TEST(Clock, KeepsTheSystemsTimeWithoutAValidSetting) {
    for (const char* setting :
         {"", "20240305", "20240305093000@5", "20240305093000@5*0", "20240305093000@5*fast"}) {
        ExpectInNewProgram(setting, [] { return WallTime().year > 2024 && RealMillis(60000) == 60000; });
    }
}

}  // namespace
}  // namespace platform
