#include "v5source/driver/driver_work.h"

#include "v5source/driver/settings/name_patterns.h"

namespace v5 {

using engine::Failed;
using engine::Result;

DriverWork::DriverWork(const std::string& settingsPath, const driverdata::DriverHost& host)
    : options(MOptionIO::Read(settingsPath, host)),
      holidays(options, host),
      store(options, host),
      announcements(options, host),
      link(options, holidays, host, store, announcements),
      host_(host) {}

Result DriverWork::Start() {
    if (const Result result = templates.Load(options, host_); Failed(result)) {
        host_.Log(common::kDriverError, kDriverName, "Start TempalteReader Instance [Err:%d]", result);
        return result;
    }
    if (const Result result = StartStore(); Failed(result)) {
        host_.Log(common::kDriverError, kDriverName, "Start Process Instance [Err:%d]\n", result);
        return result;
    }
    if (const Result result = announcements.Start(); Failed(result)) {
        Stop();
        host_.Log(common::kDriverError, kDriverName, "Start Announcement Instance [Err:%d]\n", result);
        return result;
    }
    if (const Result result = link.Start(); Failed(result)) {
        Stop();
        host_.Log(common::kDriverError, kDriverName, "Start Vde Instance[Err:%d]\n", result);
        return result;
    }
    return engine::kSuccess;
}

Result DriverWork::StartStore() {
    constexpr Result kNoPatterns = -2, kNoSaveThread = -11;
    constexpr int kPauseMillis = 1000;
    // Each load of a day reads them anew.
    if (!MNameCodeExTable().Load(options, host_)) return kNoPatterns;
    const Result result = saveThread_.Start(
        "实时文件保存线程",
        [this] {
            while (platform::Sleep(kPauseMillis) && !saveThread_.ShouldExit()) store.RepushAtClose();
        },
        true);
    if (!Failed(result)) return engine::kSuccess;
    host_.Log(common::kDriverError, kDriverName, "初始化实时文件保存线程失败,启动失败[ERR%d]", result);
    return kNoSaveThread;
}

void DriverWork::Stop() {
    saveThread_.RequestStop();
    link.Stop();
    announcements.Stop();
    saveThread_.Stop(platform::kForever);
}

}  // namespace v5
