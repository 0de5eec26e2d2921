// The securities of the sample's Hong Kong market: invented companies, and what is traded on them. Prices are
// in thousandths of a dollar.
#pragma once

#include <string>
#include <vector>

#include "common/datatree/markets.h"

namespace sample {

using common::kHongKong;

// Categories of "cfg/kinds.txt".
enum HkCategory { kHkIndexes = 0, kHkMainBoard = 1, kHkWarrants = 2, kHkFunds = 4, kHkGrowthBoard = 7 };

struct HkSecurity {
    std::string code;
    std::string name;
    int category;
    // Before the day that is played.
    int prevClose;

    bool IsIndex() const { return category == kHkIndexes; }
    bool IsShare() const { return category == kHkMainBoard || category == kHkGrowthBoard; }
    // The dearer, the coarser its prices.
    int PriceStep() const;
    int RoundPrice(double price) const;
};

constexpr int kHkLot = 100;

using HkListing = std::vector<HkSecurity>;

// With the last prices of the market in the working folder's data root, where it has any.
HkListing MakeHkListing();

}  // namespace sample
