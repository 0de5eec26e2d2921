// The driver of the library sendarix.
#include "v5source/driver/source_driver.h"

namespace {

v5::SourceDriver driver;

}  // namespace

driverdata::FeedDriver& driverdata::FeedDriver::Get() { return driver; }
