#include "PublicLibrary/EngineLib/UnitCode/traffic_stat.h"

#include <gtest/gtest.h>

#include "platform/clock.h"

namespace engine {
namespace {

class TrafficStat : public testing::Test {
protected:
    // A packet at each of these seconds after 09:30:00.
    void AddAt(std::initializer_list<int> seconds, uint32_t bytes) {
        for (const int second : seconds) {
            clock_.SetTime({2024, 3, 5, 9, 30 + second / 60, second % 60});
            stat_.Add(bytes);
        }
    }

    platform::ManualClock clock_{{2024, 3, 5, 9, 30, 0}};
    MTrafficStat stat_;
};

TEST_F(TrafficStat, KeepsTheLastAndTheBusiestMinute) {
    AddAt({0, 1, 5}, 100);
    EXPECT_EQ(stat_.GetMinuteBytes(), 0u);
    AddAt({60, 62}, 50);
    EXPECT_EQ(stat_.GetMinuteBytes(), 300u);
    EXPECT_EQ(stat_.GetLastMinuteRate(), 60);

    clock_.Advance(60'000);
    EXPECT_EQ(stat_.GetMinutePackets(), 2u);
    EXPECT_EQ(stat_.GetLastMinuteRate(), 50);
    uint32_t packets;
    uint16_t time;
    EXPECT_EQ(stat_.GetMaxMinute(packets, time), 300u);
    EXPECT_EQ(packets, 3u);
    EXPECT_EQ(time, 930);
    EXPECT_EQ(stat_.GetBusiestMinuteRate(), 60);
    EXPECT_EQ(stat_.GetAverageRate(), 400.0 / 8);
}

TEST_F(TrafficStat, RatesLeaveOutPausesAndSurviveAClockSetBack) {
    EXPECT_EQ(stat_.GetAverageRate(), 0);
    AddAt({10, 20}, 100);
    EXPECT_EQ(stat_.GetAverageRate(), 200);
    AddAt({70, 69}, 100);
    EXPECT_EQ(stat_.GetLastMinuteRate(), 200);
    EXPECT_EQ(stat_.GetAverageRate(), 0);
}

TEST_F(TrafficStat, BeginsAnewOnAnotherDayEvenInTheSameMinute) {
    AddAt({0, 60}, 100);
    clock_.Advance(24 * 3600 * 1000);
    EXPECT_EQ(stat_.GetTotalBytes(), 200u);
    stat_.Add(7);
    EXPECT_EQ(stat_.GetTotalBytes(), 7u);
    EXPECT_EQ(stat_.GetPacketCount(), 1u);
    uint32_t packets;
    uint16_t time;
    EXPECT_EQ(stat_.GetMaxMinute(packets, time), 0u);
    EXPECT_EQ(time, 0);
}

}  // namespace
}  // namespace engine
