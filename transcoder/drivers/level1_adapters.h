// The two Level-1 sources that are feed drivers' libraries.
#pragma once

#include "transcoder/drivers/driver_adapter.h"

namespace transcoder {

class TqDrvShL1 final : public DriverAdapter {
public:
    explicit TqDrvShL1(MarketHost& host);
    ~TqDrvShL1() override { End(); }
};

class TqDrvSzL1 final : public DriverAdapter {
public:
    explicit TqDrvSzL1(MarketHost& host);
    ~TqDrvSzL1() override { End(); }

private:
    void AddSideFiles() override;
};

}  // namespace transcoder
