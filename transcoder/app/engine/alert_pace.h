// Which snapshots of a market are searched for short-term alerts: the busier the day, the fewer. A snapshot
// is known by its trigger records: Shanghai's first record, any index of Shenzhen. For the market's thread.
#pragma once

#include <array>

#include "transcoder/app/engine/market_run.h"

namespace transcoder {

class AlertPace {
public:
    explicit AlertPace(const MarketRun& run) : run_(run) {}

    // From "syscfg\cfg\dxj.ini" in the data tree.
    void LoadAlertIntervals();
    // Before a record of the source's table is applied.
    void Meet(int index, const QuoteRecord& quote);
    // The search goes on until a walk has met triggers of which none was due.
    void EndWalk();

private:
    void PickAlertInterval();

    const MarketRun& run_;
    // By the turnover that the day promises, in steps of 400 million from 400 on.
    std::array<int, 6> intervals_{};
    int triggers_ = 1;
    bool hasMetTrigger_ = false;
    bool wasDue_ = false;
};

}  // namespace transcoder
