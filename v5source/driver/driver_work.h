// All that the source driver does for one host, from its BeginDriverWork to its EndDriverWork.
#pragma once

#include "v5source/decode/template_reader.h"
#include "v5source/link/vde_io.h"

namespace v5 {

class DriverWork {
public:
    // Reads the settings. The host must outlive it.
    DriverWork(const std::string& settingsPath, const driverdata::DriverHost& host);
    ~DriverWork() { Stop(); }

    // A failure is logged and leaves nothing running.
    engine::Result Start();
    // Waits for all threads.
    void Stop();

    const MOptionIO options;
    TemplateReader templates;
    MHolidayList holidays;
    MProcessIO store;
    MAnnouncementIO announcements;
    MVDEIO link;

private:
    engine::Result StartStore();
    void RunSaveThread();
    bool IsSaveTime() const;

    const driverdata::DriverHost& host_;
    engine::MThreadRunner saveThread_;
};

}  // namespace v5
