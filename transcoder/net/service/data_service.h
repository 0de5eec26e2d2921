// The service that answers the terminals on the LAN, as the engine sees it.
#pragma once

#include "transcoder/market/level2/details.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

// It is made after the sources and stopped before them, and lives as long as they may push.
class DataService {
public:
    virtual ~DataService() = default;

    // For the window's thread.
    virtual bool Start(bool overSpx) = 0;
    virtual void Stop() = 0;

    // For any thread, also before Start and after Stop; they wait for nobody.
    virtual int GetPort() const = 0;
    virtual int GetOnlineUserCount() const = 0;
    virtual void PushSnapshot(const L2SnapshotRecord& stock) = 0;
    virtual Level2Pushes& GetLevel2Pushes() = 0;
};

}  // namespace transcoder
