// The driver's flow control: its thread connects to the gateway, loads the trading day and tells the host
// when the driver serves, each at its time of day.
#pragma once

#include "v5source/announcements/announcement_io.h"
#include "v5source/decode/template_reader.h"
#include "v5source/link/day_schedule.h"
#include "v5source/link/push_client.h"
#include "v5source/parameters/day_loader.h"
#include "v5source/settings/holidays.h"

namespace v5 {

class MVDEIO {
public:
    // All of them must outlive it.
    MVDEIO(const MOptionIO& options, MHolidayList& holidays, const driverdata::DriverHost& host,
           MProcessIO& store, MAnnouncementIO& announcements, TemplateReader& templates);
    ~MVDEIO() { Stop(); }

    // engine::kSuccess, or a failure that is logged and leaves nothing running.
    engine::Result Start();
    // Waits for the threads: then nothing updates the store any more.
    void Stop();

    // The next step connects and loads the day anew, when its time of day allows it. Any thread may call it.
    void RequestReinit() { isReinitWanted_ = true; }

    driverdata::LinkTimes GetLinkStatus() const { return link_.GetStatus(); }

private:
    void Run();
    DayMoment GetMoment() const;
    // The gateway has begun to serve since the last step.
    bool IsServingDue() const;
    void Step();
    void Do(DayAction action);
    void StartLink();
    void LoadDay();
    void TakeClosingPrices();
    void ScanBToHShares();
    void HoldStream();
    void SetServing(Serving serving);

    const MOptionIO& options_;
    MHolidayList& holidays_;
    const driverdata::DriverHost& host_;
    MProcessIO& store_;
    MAnnouncementIO& announcements_;
    const DaySchedule schedule_;
    DayLoader loader_;
    const std::unique_ptr<GatewayParser> parser_;
    PushClient link_;
    std::atomic<bool> isReinitWanted_ = false;
    // For the link's thread alone.
    DayState state_;
    // Until the end of a step that changes the day's tables. Begins with the start of the link when a load
    // follows, so that nothing of its stream is lost.
    std::optional<MClientIO::StreamHold> hold_;
    engine::MThreadRunner thread_;
};

}  // namespace v5
