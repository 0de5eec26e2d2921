// The threads "Timer" and "MonitorThread". The first starts the markets and the listener, then counts the
// minutes and raises the alarm while a market in session lacks its source; the second is the watchdog.
#pragma once

#include <cstdint>

#include "transcoder/app/engine/data_engine.h"

namespace transcoder {

class EngineTimer {
public:
    explicit EngineTimer(CDataEngine& engine);

    void Start();
    // No market is started after it.
    void Stop();

    // One beat with its pause; tests call it in the thread's place.
    void Beat();

private:
    void TimerThread();
    void MonitorThread();
    void StartMarkets();
    void CountMinute();
    void WatchSources();

    CDataEngine& engine_;
    int date_;
    // Paced ticks.
    uint64_t minuteEndsAt_;
    bool isAlarmShown_ = false;
    MThread monitor_;
    MThread timer_;
};

}  // namespace transcoder
