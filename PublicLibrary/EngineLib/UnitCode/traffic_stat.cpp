#include "PublicLibrary/EngineLib/UnitCode/traffic_stat.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"

namespace engine {

namespace {

constexpr int64_t kLongestGapSeconds = 4;

int32_t DateOf(int64_t second) { return common::TimeOfSeconds(second).Date8(); }

}  // namespace

void MTrafficStat::Traffic::Add(uint32_t packetBytes, int64_t second) {
    if (firstSecond == 0) firstSecond = lastSecond = second;
    if (second - lastSecond > kLongestGapSeconds) pauseSeconds += second - lastSecond;
    lastSecond = second;
    bytes += packetBytes;
    ++packets;
}

// The seconds are negative when the clock was set back.
double MTrafficStat::Traffic::MinuteRate() const {
    return ActiveSeconds() < 0 ? 0 : static_cast<double>(bytes) / std::max<int64_t>(ActiveSeconds(), 1);
}

MTrafficStat::MTrafficStat() : minuteNumber_(platform::WallSeconds() / 60) {}

void MTrafficStat::RollMinute(int64_t second) {
    if (second / 60 == minuteNumber_) return;
    if (DateOf(second) != DateOf(minuteNumber_ * 60)) Reset();
    if (minute_.bytes > busiestMinute_.bytes) busiestMinute_ = minute_;
    lastMinute_ = std::exchange(minute_, {});
    minuteNumber_ = second / 60;
}

void MTrafficStat::Add(uint32_t bytes) {
    const MLocalSection lock(&section_);
    const int64_t second = platform::WallSeconds();
    RollMinute(second);
    day_.Add(bytes, second);
    minute_.Add(bytes, second);
}

void MTrafficStat::Reset() {
    const MLocalSection lock(&section_);
    day_ = minute_ = lastMinute_ = busiestMinute_ = {};
}

uint64_t MTrafficStat::GetTotalBytes() {
    const MLocalSection lock(&section_);
    return day_.bytes;
}

uint32_t MTrafficStat::GetPacketCount() {
    const MLocalSection lock(&section_);
    return day_.packets;
}

uint32_t MTrafficStat::GetMinuteBytes() {
    const MLocalSection lock(&section_);
    RollMinute(platform::WallSeconds());
    return static_cast<uint32_t>(lastMinute_.bytes);
}

uint32_t MTrafficStat::GetMinutePackets() {
    const MLocalSection lock(&section_);
    RollMinute(platform::WallSeconds());
    return lastMinute_.packets;
}

uint32_t MTrafficStat::GetMaxMinute(uint32_t& packets, uint16_t& time) {
    const MLocalSection lock(&section_);
    RollMinute(platform::WallSeconds());
    packets = busiestMinute_.packets;
    time = packets == 0 ? 0 : common::TimeOfSeconds(busiestMinute_.firstSecond).Hhmm();
    return static_cast<uint32_t>(busiestMinute_.bytes);
}

double MTrafficStat::GetAverageRate() {
    const MLocalSection lock(&section_);
    return day_.ActiveSeconds() < 0 ? 0 : static_cast<double>(day_.bytes) / (day_.ActiveSeconds() + 1);
}

double MTrafficStat::GetBusiestMinuteRate() {
    const MLocalSection lock(&section_);
    return busiestMinute_.MinuteRate();
}

double MTrafficStat::GetLastMinuteRate() {
    const MLocalSection lock(&section_);
    return lastMinute_.MinuteRate();
}

}  // namespace engine
