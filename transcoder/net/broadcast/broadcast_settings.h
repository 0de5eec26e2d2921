// What the sender and the listener of the LAN broadcast are told at the start.
#pragma once

#include <cstdint>

#include "common/datatree/markets.h"
#include "common/wire/lan_scrambler.h"

namespace transcoder {

enum class WorkMode { kSingle = 0, kHotStandby = 1, kFollower = 2 };

// Of the setting MDXMODE.
constexpr WorkMode WorkModeOf(int setting) {
    return setting == 1 || setting == 2 ? static_cast<WorkMode>(setting) : WorkMode::kSingle;
}

constexpr int kDefaultCheckTimeout = 10;

struct BroadcastSettings {
    WorkMode MDXMODE = WorkMode::kSingle;
    // Seconds of silence that make a partner lost, as set: ask SilenceSecondsOf.
    int CheckTimeout = kDefaultCheckTimeout;
    common::ScrambleKey BroadcastKey{};
    // Together they tell this transcoder's status records from another's.
    uint32_t CustomerNumber = 0;
    uint32_t RunStamp = 0;
    // 2 without Hong Kong.
    int marketCount = common::kMarketCount;
};

constexpr int SilenceSecondsOf(const BroadcastSettings& settings) {
    constexpr int kLongest = 29;
    const int seconds = settings.CheckTimeout;
    return seconds >= 1 && seconds <= kLongest ? seconds : kDefaultCheckTimeout;
}

}  // namespace transcoder
