// Shenzhen's Level-2 source that is a feed driver's library. It also has the open funds and the B-to-H
// shares, which a second thread keeps up to date.
#pragma once

#include "transcoder/drivers/level2_adapter.h"
#include "transcoder/drivers/shenzhen_additions.h"

namespace transcoder {

class TqDrvSzL2 final : public Level2Adapter {
public:
    TqDrvSzL2(MarketHost& host, Level2Pushes& pushes);
    ~TqDrvSzL2() override { End(); }

    bool Start() override;
    bool Stop() override;

    // The items of the driver's pushes.
    void AddTradeTick(const common::TickTradeRecord& record);
    void AddOrderItem(const common::TickOrderRecord& record);
    void SetOrderQueueItem(common::Bytes item);

private:
    void AddSecurities(QuoteList& quotes) override;
    void UpdateBtoh();

    const OpenFundFile openFunds_;
    BtohShares btohShares_;
    MThread btohThread_;
};

}  // namespace transcoder
