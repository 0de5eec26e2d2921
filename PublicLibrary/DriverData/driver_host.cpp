#include "PublicLibrary/DriverData/driver_host.h"

#include <cstdarg>

#include "common/text.h"

namespace driverdata {

void DriverHost::Log(common::DriverLogLevel level, const char* source, const char* format, ...) const {
    constexpr size_t kMostBytes = 4095;
    if (!block_.log) return;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = common::FormatList(format, arguments);
    va_end(arguments);
    // The host formats once more.
    block_.log(level, block_.marketWord, 0, source, "%s", std::string(common::Cut(text, kMostBytes)).c_str());
}

void DriverHost::PassToHost(uint8_t dataKind, common::Bytes push, bool isCompressed) const {
    if (block_.receive)
        block_.receive(common::kMarketDataClass, dataKind, push.data(), static_cast<uint16_t>(push.size()),
                       market_, block_.marketWord, isCompressed);
}

void DriverHost::NotifyReset() const {
    if (block_.reset) block_.reset(market_, block_.marketWord);
}

}  // namespace driverdata
