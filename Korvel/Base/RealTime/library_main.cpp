// The functions that a relay driver exports, over the one driver object of its library.
#include <string>

#include "Korvel/Base/RealTime/global.h"
#include "platform/libraries.h"
#include "platform/report.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

namespace {

relay::CGlobal driver(relay::kDriverKind);

// Beside the library as it was loaded, and named after it.
std::string SettingsPath() {
    const std::string library = platform::ModuleFile(&driver);
    return library.substr(0, library.rfind('.')) + ".ini";
}

void Report(platform::Severity severity, std::string_view text) {
    const common::DriverLogLevel level = severity == platform::Severity::kError     ? common::kDriverError
                                         : severity == platform::Severity::kWarning ? common::kDriverWarning
                                                                                    : common::kDriverInfo;
    driver.GetHost().Log(level, relay::kDriverKind.name, "%s", std::string(text).c_str());
}

}  // namespace

EXPORTED uint32_t GetDllVersion() { return relay::kDriverVersion; }

EXPORTED void GetDriverBaseInfo(common::DriverBaseInfo* info) {
    if (info) driver.GetDriverBaseInfo(*info);
}

EXPORTED int32_t BeginDriverWork(const common::DriverHostBlock* host, const void* /*reserved*/) {
    if (!host) return -1;
    platform::SetReportHook(Report);
    const int32_t result = driver.BeginDriverWork(*host, SettingsPath());
    if (result < 0) platform::SetReportHook(nullptr);
    return result;
}

EXPORTED int32_t EndDriverWork() {
    const int32_t result = driver.EndDriverWork();
    // The host wants to hear no more.
    platform::SetReportHook(nullptr);
    return result;
}

EXPORTED int32_t GetMarketInfo(const common::DriverTypeRoom* room,
                               const common::DriverMarketInfoRequest* request) {
    return driver.GetMarketInfo(room, request);
}

EXPORTED int32_t GetDataFrameCount(const common::DriverFrameRequest* request,
                                   common::DriverFrameResult* result) {
    return driver.GetDataFrameCount(request, result);
}

EXPORTED int32_t GetOneDataFrame(const common::DriverFrameRequest* request,
                                 common::DriverFrameResult* result) {
    return driver.GetOneDataFrame(request, result);
}

EXPORTED uint8_t IsDriverWorking() { return driver.IsWorking(); }

EXPORTED void GetDriverStatusInfo(common::DriverStatusInfo* status) {
    if (status) driver.GetDriverStatusInfo(*status);
}

EXPORTED int32_t GetNewDriverStatusInfo(common::DriverNewStatusInfo* status, uint32_t size) {
    if (!status || size < sizeof(*status)) return 0;
    *status = driver.GetNewDriverStatusInfo();
    return sizeof(*status);
}

EXPORTED void SuspendDrvWork() { driver.SetActive(false); }

EXPORTED void ActivateDrvWork() { driver.SetActive(true); }

EXPORTED uint8_t GetActivateDrvWorkState() { return driver.IsActive(); }

EXPORTED uint8_t rbl_SndDataSpecialFilter(const common::DriverClientInfo* client, uint8_t mainRequest,
                                          uint8_t subRequest, const void* /*data*/, uint32_t /*length*/) {
    return client && driver.MaySendTo(*client, mainRequest, subRequest);
}
