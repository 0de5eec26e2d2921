// Shenzhen's made day as a relay server's market, in the records of Level 1 or of Level 2: tables that follow
// the day, and pushes of what has changed.
#pragma once

#include "PublicLibrary/DriverData/market_tables.h"
#include "PublicLibrary/DriverData/push_pool.h"
#include "common/datatree/kind_file.h"
#include "sample/day/made_day.h"
#include "sample/relay/relay_market.h"

namespace sample {

template <class StockRecord>
class MadeMarket final : public RelayMarket {
public:
    using Record = StockRecord;

    // The securities get the categories of the kind file.
    MadeMarket(const common::DriverHostBlock& host, const MadeDay& day, const common::KindFile& kinds);

    // Pushes go out before it returns; a quiet step still tells the time, HHMMSS.
    void Follow(const MadeDay& day, uint32_t time);

    bool GetMarketInfo(common::DriverMarketInfo& info,
                       std::vector<common::DriverMarketType>& types) const override;
    int32_t GetDataFrameCount(const common::DriverFrameRequest& request,
                              common::DriverFrameResult& result) const override;
    int32_t GetOneDataFrame(const common::DriverFrameRequest& request,
                            const common::DriverFrameResult& result) const override;

    // The made day has no records for some of them.
    driverdata::MarketTables<StockRecord>& Tables() { return tables_; }

private:
    void ListSecurities(const MadeDay& day, const common::KindFile& kinds);
    // Of Level 2: the orders, trades and queues that lead from one quote to the next.
    void PushDetails(const Security& security, const Quote& before, const Quote& now, uint32_t time);

    const driverdata::DriverHost host_;
    driverdata::MarketTables<StockRecord> tables_;
    driverdata::MPushPool pushes_;
    driverdata::MPushPool averagePushes_;
    std::vector<Quote> latest_;
    uint32_t detailNumber_ = 0;
};

using MadeLevel1 = MadeMarket<common::StockSnapshotL1Record>;
using MadeLevel2 = MadeMarket<common::StockSnapshotL2Record>;

}  // namespace sample
