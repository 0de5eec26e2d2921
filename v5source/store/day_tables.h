// All that the driver knows of one trading day. A load fills new ones and puts them in the place of the old;
// readers keep those that they have.
#pragma once

#include <atomic>

#include "PublicLibrary/DriverData/market_tables.h"
#include "v5source/store/categories.h"

namespace v5 {

struct DayTables : driverdata::MarketTables<common::StockSnapshotL1Record> {
    // Doesn't change once the day is in its place.
    Categories categories;
    // The exchange's closing prices are in the tables: what the stream still tells of stocks doesn't count.
    std::atomic<bool> hasClosingPrices = false;
};

}  // namespace v5
