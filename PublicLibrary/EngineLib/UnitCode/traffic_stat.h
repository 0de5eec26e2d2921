// Counts the bytes and packets of a connection: the day's totals, the last completed minute and the busiest
// one. Rates are bytes per active second; a gap of more than 4 s between two packets is a pause and does not
// count. Any thread may call anything.
//
// A minute ends when a packet or a question for a minute's bytes or packets comes in another one, and the day
// with it when the date has changed.
#pragma once

#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/locks.h"

namespace engine {

class MTrafficStat {
public:
    MTrafficStat();

    // One packet.
    void Add(uint32_t bytes);
    void Reset();

    uint64_t GetTotalBytes();
    uint32_t GetPacketCount();
    uint32_t GetMinuteBytes();
    uint32_t GetMinutePackets();
    // The bytes of the busiest minute, with its packets and its time as HHMM.
    uint32_t GetMaxMinute(uint32_t& packets, uint16_t& time);

    double GetAverageRate();
    double GetBusiestMinuteRate();
    double GetLastMinuteRate();

private:
    struct Traffic {
        void Add(uint32_t packetBytes, int64_t second);
        // From the first packet to the last one, without the pauses.
        int64_t ActiveSeconds() const { return lastSecond - firstSecond - pauseSeconds; }
        double MinuteRate() const;

        uint64_t bytes = 0;
        uint32_t packets = 0;
        int64_t firstSecond = 0;
        int64_t lastSecond = 0;
        int64_t pauseSeconds = 0;
    };

    void RollMinute(int64_t second);

    MCriticalSection section_;
    // Since 1970.
    int64_t minuteNumber_;
    Traffic day_;
    Traffic minute_;
    Traffic lastMinute_;
    Traffic busiestMinute_;
};

}  // namespace engine
