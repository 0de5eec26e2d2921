// Since when a driver's link is connected or not, and how long it was down before. Real time. Any thread may
// call anything.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "common/wire/driver_interface.h"
#include "platform/clock.h"

namespace driverdata {

struct LinkTimes {
    bool isConnected = false;
    // Since it was connected, or since the connection was lost.
    uint32_t seconds = 0;
    // Of all outages that are over.
    uint32_t secondsDown = 0;
};

class LinkAccount {
public:
    // Forgets earlier links. The driver has none now.
    void Restart();
    void SetConnected(bool isConnected);
    LinkTimes Get() const;

private:
    mutable engine::MCriticalSection section_;
    bool isConnected_ = false;
    uint64_t changedAt_ = platform::TickMillis();
    uint64_t millisDown_ = 0;
};

// An outage that isn't told counts when it is over.
void DescribeLink(const LinkTimes& link, bool tellsOutage, common::DriverNewStatusInfo& status);

}  // namespace driverdata
