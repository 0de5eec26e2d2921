// What the sender and the listener of the LAN broadcast are told at the start, and the values of the
// work-mode words that they share with the engine (EngineState).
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

// g_nStandbyState. The listener moves it from 0 to 2 and from 1 to 0; only the markets move it on from 2.
constexpr int kStandbyListening = 0;
constexpr int kStandbyRunning = 1;
constexpr int kStandbyTakeOver = 2;

// g_nPartnerState; else it is 0.
constexpr int kPartnerInSession = 2;

constexpr int kDefaultCheckTimeout = 10;

struct BroadcastSettings {
    WorkMode MDXMODE = WorkMode::kSingle;
    // Seconds of silence that make a partner lost; outside 1 to 29 the default counts.
    int CheckTimeout = kDefaultCheckTimeout;
    common::ScrambleKey BroadcastKey{};
    // Together they tell this transcoder's status records from another's.
    uint32_t CustomerNumber = 0;
    uint32_t RunStamp = 0;
    // 2 without Hong Kong.
    int marketCount = common::kMarketCount;
};

}  // namespace transcoder
