// The driver's flow control: its thread connects to the gateway, loads the trading day and tells the host
// when the driver serves, each at its time of day.
#pragma once

#include "v5source/driver/settings/holidays.h"
#include "v5source/link/client_io.h"
#include "v5source/parameters/day_loader.h"
#include "v5source/store/market_store.h"

namespace v5 {

class MVDEIO {
public:
    // All of them must outlive it.
    MVDEIO(const MOptionIO& options, MHolidayList& holidays, const driverdata::DriverHost& host,
           MProcessIO& store);
    ~MVDEIO();

    // engine::kSuccess, or a failure that is logged and leaves nothing running.
    engine::Result Start();
    // Waits for the threads: then nothing updates the store any more.
    void Stop();

    LinkStatus GetLinkStatus() const;
    // When the latest day was loaded; empty before.
    engine::MDateTime GetLoadTime() const;
};

}  // namespace v5
