// The host as a driver sees it: the block of its functions, which may each be missing. The block is set
// before the driver's threads begin; then any thread may call anything. Hold no lock that the host's calls
// into the driver take.
#pragma once

#include "common/bytes.h"
#include "common/wire/driver_interface.h"

namespace driverdata {

class DriverHost {
public:
    // The driver's market number goes with all that it tells the host.
    explicit DriverHost(uint8_t market, const common::DriverHostBlock& block = {})
        : market_(market), block_(block) {}

    void SetBlock(const common::DriverHostBlock& block) { block_ = block; }
    const common::DriverHostBlock& GetBlock() const { return block_; }
    uint8_t GetMarket() const { return market_; }

    // The source names the part of the driver that speaks.
    void Log(common::DriverLogLevel level, const char* source, const char* format, ...) const
        __attribute__((format(printf, 4, 5)));
    void PassToHost(uint8_t dataKind, common::Bytes push, bool isCompressed = false) const;
    // The tables begin anew.
    void NotifyReset() const;

private:
    const uint8_t market_;
    common::DriverHostBlock block_;
};

}  // namespace driverdata
