#include "PublicLibrary/DriverData/feed_driver.h"

#include "common/text.h"

namespace driverdata {

std::string VersionText(uint32_t version) {
    return common::Format("V%.2f B%03u", (version >> 16) / 100.0, version & UINT16_MAX);
}

}  // namespace driverdata
