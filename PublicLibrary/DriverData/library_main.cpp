// The functions that every feed driver exports.
#include "PublicLibrary/DriverData/feed_driver.h"
#include "platform/libraries.h"
#include "platform/report.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

using driverdata::FeedDriver;

namespace {

// Beside the library as it was loaded, and named after it.
std::string SettingsPath() {
    const std::string library = platform::ModuleFile(&FeedDriver::Get());
    return library.substr(0, library.rfind('.')) + ".ini";
}

void Report(platform::Severity severity, std::string_view text) {
    const common::DriverLogLevel level = severity == platform::Severity::kError     ? common::kDriverError
                                         : severity == platform::Severity::kWarning ? common::kDriverWarning
                                                                                    : common::kDriverInfo;
    const FeedDriver& driver = FeedDriver::Get();
    driver.GetHost().Log(level, driver.GetName(), "%s", std::string(text).c_str());
}

}  // namespace

EXPORTED uint32_t GetDllVersion() { return FeedDriver::Get().GetVersion(); }

EXPORTED void GetDriverBaseInfo(common::DriverBaseInfo* info) {
    if (info) FeedDriver::Get().GetDriverBaseInfo(*info);
}

EXPORTED int32_t BeginDriverWork(const common::DriverHostBlock* host, const void* /*reserved*/) {
    if (!host) return -1;
    platform::SetReportHook(Report);
    const int32_t result = FeedDriver::Get().BeginDriverWork(*host, SettingsPath());
    if (result < 0) platform::SetReportHook(nullptr);
    return result;
}

EXPORTED int32_t EndDriverWork() {
    const int32_t result = FeedDriver::Get().EndDriverWork();
    // The host wants to hear no more.
    platform::SetReportHook(nullptr);
    return result;
}

EXPORTED int32_t GetMarketInfo(const common::DriverTypeRoom* room,
                               const common::DriverMarketInfoRequest* request) {
    return FeedDriver::Get().GetMarketInfo(room, request);
}

EXPORTED int32_t GetDataFrameCount(const common::DriverFrameRequest* request,
                                   common::DriverFrameResult* result) {
    return FeedDriver::Get().GetDataFrameCount(request, result);
}

EXPORTED int32_t GetOneDataFrame(const common::DriverFrameRequest* request,
                                 common::DriverFrameResult* result) {
    return FeedDriver::Get().GetOneDataFrame(request, result);
}

EXPORTED uint8_t IsDriverWorking() { return FeedDriver::Get().IsWorking(); }

EXPORTED void GetDriverStatusInfo(common::DriverStatusInfo* status) {
    if (status) FeedDriver::Get().GetDriverStatusInfo(*status);
}

EXPORTED int32_t GetNewDriverStatusInfo(common::DriverNewStatusInfo* status, uint32_t size) {
    if (!status || size < sizeof(*status)) return 0;
    *status = FeedDriver::Get().GetNewDriverStatusInfo();
    return sizeof(*status);
}
