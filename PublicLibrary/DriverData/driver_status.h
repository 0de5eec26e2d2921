// What the two status records of a driver have in common.
#pragma once

#include "PublicLibrary/DriverData/market_tables.h"

namespace driverdata {

template <class Status>
void DescribeMarket(const CommonTables& tables, Status& status) {
    const common::DriverMarketInfo market = tables.market.GetBlock();
    const common::IndexRecord index = tables.GetMainIndex();
    status.marketDate = market.date;
    status.marketTime = market.time;
    status.codeCount = market.codeCount;
    status.indexValue = index.last;
    status.indexAmount = static_cast<int64_t>(index.amount);
    status.indexVolume = index.volume;
}

}  // namespace driverdata
