// Reads what "l2mdx.ini" says to the engine at its start. A missing file or key gives the default.
#pragma once

#include "transcoder/market/source/settings.h"
#include "transcoder/net/broadcast/broadcast_settings.h"

namespace transcoder {

struct StartSettings {
    EngineSettings engine;
    // Without the run stamp.
    BroadcastSettings broadcast;
    int RWTimeOut = 0;

    // First values of what the operator may change.
    int BACKUPDAYS = 100;
    int BACKUPHKDAYS = 100;
    int UseDbfTime = 0;
    bool ENABLE_TBZR = true;
    bool EnableBeepWarn = false;
};

// Logs the tick limit when it is on, and a key that is none (never its value).
StartSettings ReadStartSettings();

}  // namespace transcoder
