// Shenzhen's Level-2 source that is a feed driver's library. It has the open funds and the B-to-H shares too.
#pragma once

#include "transcoder/drivers/level2_adapter.h"

namespace transcoder {

class TqDrvSzL2 final : public Level2Adapter {
public:
    TqDrvSzL2(MarketHost& host, Level2Pushes& pushes);
    ~TqDrvSzL2() override { End(); }

    // The items of the driver's pushes.
    void AddTradeTick(const common::TickTradeRecord& record);
    void AddOrderItem(const common::TickOrderRecord& record);
    void SetOrderQueueItem(common::Bytes item);

private:
    void AddSideFiles() override;
};

}  // namespace transcoder
