// The driver's connection to the exchange's gateway: its thread connects while a connection is wanted, hands
// on what comes, and connects anew when the gateway closes or falls silent.
#pragma once

#include <atomic>
#include <mutex>

#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "v5source/driver/settings/options.h"

namespace v5 {

// Real time.
struct LinkStatus {
    bool isConnected = false;
    // Since it was connected, or since the connection was lost.
    uint32_t seconds = 0;
    // Without a connection since the driver's start, all together.
    uint32_t secondsDown = 0;
};

// What becomes of the gateway's stream.
enum class StreamUse : uint8_t {
    // Whole messages are passed over: there is no day that they could change.
    kDropped,
    // It stays unread: a day is being loaded.
    kHeld,
    kTaken
};

}  // namespace v5
