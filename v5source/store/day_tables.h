// All that the driver knows of one trading day. A load fills new ones and puts them in the place of the old;
// readers keep those that they have.
#pragma once

#include <array>
#include <atomic>
#include <string>
#include <unordered_map>

#include "PublicLibrary/DriverData/market_tables.h"
#include "v5source/store/categories.h"

namespace v5 {

struct DayTables : driverdata::MarketTables<common::StockSnapshotL1Record> {
    // These two don't change once the day is in its place.
    Categories categories;
    // By code, for the listed securities: which price limits their kind has. 0 stands for money funds, and
    // for those under a warning: the console tells no net value of these.
    std::unordered_map<std::string, int> limitClasses;
    // The exchange's closing prices are in the tables.
    std::atomic<bool> hasClosingPrices = false;
    // How often the host got the closing state of all securities.
    std::atomic<int> closingPushes = 0;
    // For the indexes that don't tell their own volume: whether the stream has brought their value.
    std::array<std::atomic<bool>, 5> hasIndexValue{};
};

}  // namespace v5
