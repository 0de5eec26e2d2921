// Takes the exchange's announcements off the gateway's stream. A thread of its own writes them to files, so
// that the quotes behind them never wait. Does nothing unless the settings want announcements.
#pragma once

#include <deque>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "common/bytes.h"
#include "v5source/driver/settings/options.h"

namespace v5 {

class MAnnouncementIO {
public:
    // Both must outlive it.
    MAnnouncementIO(const MOptionIO& options, const driverdata::DriverHost& host);
    ~MAnnouncementIO() { Stop(); }

    // engine::kSuccess, or a failure that is logged and leaves nothing running.
    engine::Result Start();
    // Before each start of the link: a new day begins with new files.
    engine::Result AgainInstance();
    // Waits until all that was put is written.
    void Stop();

    // A message with its head; what follows its body doesn't matter. Any thread may call it. False when the
    // message is refused for want of room.
    bool PutAnnouncement(common::Bytes message);

private:
    const MOptionIO& options_;
    const driverdata::DriverHost& host_;
};

}  // namespace v5
