// A trading day while its files are read. Securities are collected until all are known; what has no order of
// its own goes into the day's tables at once.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "v5source/parameters/name_files.h"
#include "v5source/parameters/price_limits.h"
#include "v5source/store/day_tables.h"

namespace v5 {

// With a record for each table that has one for every security.
struct Security {
    common::NameCodeRecord name{};
    common::ExtCodeRecord extension{};
    // Of an index only what an index record holds.
    common::StockSnapshotL1Record quote{};
};

// Only the code, the name, which is cut at a whole character, and the category are set.
Security MakeSecurity(std::string_view code, std::string_view name, int category);

struct NewDay {
    // The first security with a code stays.
    void Add(const Security& security);

    const MOptionIO& options;
    PriceLimits& limits;
    DayTables& tables;
    IndexNames indexNames = {};
    std::vector<Security> securities = {};
    std::unordered_set<std::string> codes = {};
};

}  // namespace v5
