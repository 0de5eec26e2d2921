// Takes the exchange's announcements off the gateway's stream. A thread of its own writes them to files, so
// that the quotes behind them never wait. Does nothing unless the settings want announcements.
#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "v5source/announcements/resolve_announcement.h"

namespace v5 {

class MAnnouncementIO {
public:
    // Both must outlive it.
    MAnnouncementIO(const MOptionIO& options, const driverdata::DriverHost& host)
        : options_(options), host_(host), resolver_(options, host) {}
    ~MAnnouncementIO() { Stop(); }

    // engine::kSuccess, or a failure that is logged and leaves nothing running.
    engine::Result Start();
    // Before each start of the link: a new day begins with new files.
    engine::Result AgainInstance();
    // Waits until all that was put is written.
    void Stop();

    // A message with its head; what follows its body doesn't matter. Any thread may call it. False when
    // announcements aren't wanted, and, with a line in the log, when there is no room.
    bool PutAnnouncement(common::Bytes message);

private:
    using Message = std::vector<uint8_t>;

    void Run();
    std::optional<Message> TakeMessage();
    void Write(common::Bytes message);
    void LogLoss() const;

    const MOptionIO& options_;
    const driverdata::DriverHost& host_;
    ResolveAnnouncement resolver_;
    engine::MCriticalSection section_;
    std::deque<Message> messages_;
    // The bytes of all messages.
    size_t held_ = 0;
    platform::Event arrived_;
    engine::MThreadRunner thread_;
};

}  // namespace v5
