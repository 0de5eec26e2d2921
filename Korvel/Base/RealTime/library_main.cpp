// The driver of a relay driver's library, and the functions that it exports beside those of every driver.
#include "Korvel/Base/RealTime/global.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

namespace {

relay::CGlobal driver(relay::kDriverKind);

}  // namespace

driverdata::FeedDriver& driverdata::FeedDriver::Get() { return driver; }

EXPORTED void SuspendDrvWork() { driver.SetActive(false); }

EXPORTED void ActivateDrvWork() { driver.SetActive(true); }

EXPORTED uint8_t GetActivateDrvWorkState() { return driver.IsActive(); }

EXPORTED uint8_t rbl_SndDataSpecialFilter(const common::DriverClientInfo* client, uint8_t mainRequest,
                                          uint8_t subRequest, const void* /*data*/, uint32_t /*length*/) {
    return client && driver.MaySendTo(*client, mainRequest, subRequest);
}
