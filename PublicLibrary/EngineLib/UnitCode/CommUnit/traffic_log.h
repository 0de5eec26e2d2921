// The bytes that a server has sent and received, for hosts outside: no program here takes the samples. A line
// for each sample, in "logs/Statics/TCPSndRcvYYYYMMDD.log". Any thread may count; samples and resets come
// from one thread at a time.
#pragma once

#include <atomic>
#include <string>

#include "PublicLibrary/EngineLib/UnitCode/mstring.h"

namespace engine {

class TrafficLog {
public:
    void AddSent(uint32_t bytes) { sent_ += bytes; }
    void AddReceived(uint32_t bytes) { received_ += bytes; }

    // Samples count from here; before the first Reset there are none.
    void Reset();
    // Takes a sample. Every 60th writes all of them; what can't be written is lost.
    void Sample(const MString& logFolder);

private:
    bool isOn_ = false;
    std::atomic<uint64_t> sent_ = 0;
    std::atomic<uint64_t> received_ = 0;
    uint64_t sentBefore_ = 0;
    uint64_t receivedBefore_ = 0;
    int samples_ = 0;
    std::string lines_;
};

}  // namespace engine
